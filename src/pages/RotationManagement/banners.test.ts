/*
 * Checks which texts count as web links, what a banner opens for a given storage location, and
 * when a remark is cut. The functions are called directly with literal banners, so no request is
 * sent.
 */
import { expect, test } from 'vitest'
import type { BannerWithPage } from '@/api/banner'
import { isWebLink, shortRemark, targetOf } from './banners'

/**
 * The pattern must match from the very first character to the last and has no multiline flag. So
 * the text with a line break fails, although its second line alone would pass.
 */
const links: [string, boolean][] = [
  ['https://campus.example', true],
  ['HTTP://campus.example:8080/a?b=c#d', true],
  ['campus.example', false],
  ['https:///a', false],
  ['https://campus.example/a b', false],
  ['javascript:alert(1)//https://campus.example', false],
  ['javascript:1\nhttps://campus.example', false],
  ['data:text/html,https://campus.example', false],
]
test.each(links)('%j leads to a web page: %s', (link, isWeb) => expect(isWebLink(link)).toBe(isWeb))

test('a banner opens its page or its link, even if the link is stored as the content', () => {
  const target = (detail_storage_location: number, detail: string | null, content = '') =>
    targetOf({ detail_storage_location, detail, content } as BannerWithPage)
  const storedPage = 'https://assets.example/slider/1'
  const page = { outside: false, link: '', content: '<p>1</p>' }
  expect(target(1, storedPage, '<p>1</p>')).toEqual(page)
  expect(target(2, null, '<p>1</p>')).toEqual(page)
  expect(target(3, ' https://campus.example ', 'old')).toMatchObject({
    link: 'https://campus.example',
    content: '',
  })
  // With a stored page in `detail`, the link comes from `content`, and its trailing line break is
  // trimmed.
  expect(target(3, storedPage, 'https://campus.example\n')).toMatchObject({ link: 'https://campus.example' })
  expect(target(3, null)).toEqual({ outside: true, link: '', content: '' })
})

test('a remark of more than 80 characters is shortened', () => {
  expect(shortRemark('备'.repeat(80))).toHaveLength(80)
  // 80 characters still fit. From 81 on, 30 are kept and three dots follow.
  expect(shortRemark('备'.repeat(81))).toBe('备'.repeat(30) + '...')
})
