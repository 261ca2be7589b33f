import { expect } from 'vitest'
import { test } from './app'

/** Returns all visible texts with a contrast below 4.5:1, with their contrast. Runs inside the page. */
function findPaleTexts() {
  /** Red, green and blue, each multiplied by the opacity, and the opacity. */
  type Colour = number[]
  const parseColour = (text: string): Colour => {
    const [red, green, blue, opacity = 1] = text.match(/[\d.]+/g)!.map(Number)
    return [red * opacity, green * opacity, blue * opacity, opacity]
  }
  const blend = (top: Colour, under: Colour) => top.map((part, at) => part + under[at] * (1 - top[3]))
  const luminanceOf = (colour: Colour) => {
    const [red, green, blue] = colour.map(part => ((part / 255 + 0.055) / 1.055) ** 2.4)
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
  }

  /** Returns the contrast between a text and its background. On a gradient, the lowest one counts. */
  function contrast(element: Element, colour: string) {
    let pairs = [[parseColour(colour), [0, 0, 0, 0]]]
    for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement) {
      const { backgroundColor, backgroundImage, opacity } = getComputedStyle(ancestor)
      const flatColour = parseColour(backgroundColor)
      const stops = backgroundImage.match(/rgba?\([^)]+\)/g)
      const backgrounds = stops?.map(stop => blend(parseColour(stop), flatColour)) ?? [flatColour]
      const applyOpacity = (top: Colour, background: Colour) =>
        blend(top, background).map(part => part * Number(opacity))
      pairs = pairs.flatMap(pair =>
        backgrounds.map(background => pair.map(top => applyOpacity(top, background))),
      )
    }
    const ratios = pairs.map(pair => {
      const [dark, light] = pair.map(top => luminanceOf(blend(top, [255, 255, 255, 1]))).sort((a, b) => a - b)
      return light / dark
    })
    return Math.min(...ratios)
  }

  const results: string[] = []
  function check(element: Element, text: string, colour: string) {
    const isVisible = text.trim() && element.checkVisibility({ visibilityProperty: true })
    if (!isVisible || element.closest(':disabled, [inert], .faded')) return
    const ratio = contrast(element, colour)
    if (ratio < 4.5) results.push(`${ratio.toFixed(1)} ${text.trim()} (${element.parentElement?.className})`)
  }
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement!
    const { color, fill } = getComputedStyle(element)
    check(element, texts.currentNode.textContent!, element.closest('svg') ? fill : color)
  }
  for (const field of document.querySelectorAll<HTMLInputElement>('input, textarea'))
    if (!field.value) check(field, field.placeholder, getComputedStyle(field, '::placeholder').color)
  return results
}

/**
 * The title of a page, its address, and the elements to tap there, one after the other. The test only waits for the
 * last one.
 */
const pagesToCheck = [
  ['功能区', '/views/FuncAlity/FuncAlity', 'text=基本管理'],
  [
    '消费总览',
    // The orders of yesterday: right after midnight, there are none for today.
    '/pages/ConsumPandect/ConsumPandect?day_tabs=1',
    'text=已结算',
    '.alarm-item:has-text("已结算")',
    'text=消费退款',
    'text=退款方式',
  ],
  ['设备', '/pages/DeviceAdmin/DeviceAdmin', '.alarm-item', 'text=设备操作', 'text=取消维护'],
  ['预警提示', '/pages/AlarmSystem/AlarmSystem', '.alarm-item', 'text=近5条报警记录'],
  ['充值', '/pages/ArtificialTopUp/ArtificialTopUp', 'text=请先查询用户'],
  ['发卡', '/pages/CloudCardSystem/SendCard/SendCard', 'text=本科生'],
  ['操作员管理', '/pages/RoleAdmin/OperatorAdmin/OperatorAdmin', '.alarm-item', 'text=登录名'],
  ['报修', '/pages/WorkOrderSystem/WorkOrderSystem', '.alarm-item', 'text=已等待'],
  ['财务', '/pages/FinancialStatement/FinancialStatement', 'text=报表详情', 'text=购买优惠券'],
  ['计费规则', '/pages/BillingRule/BillingRule', 'text=编辑', 'text=保存'],
  ['公告', '/pages/NoticeAdmin/NoticeAdmin', 'text=新增公告', 'text=立即发布'],
  [
    '申请列表',
    '/pages/DepositAdmin/DepositApplyList/DepositApplyList',
    'text=待处理',
    'text=批量处理',
    'text=一键同意',
  ],
  ['续费', '/pages/FlowCardRenew/FlowCardRenew', 'text=查看详情', 'text=到期总数'],
  ['操作员管理', '/pages/RoleAdmin/OperatorAdmin/OperatorAdmin', 'text=添加', 'text=所属角色'],
]

test('texts on the pages for daily work have a contrast of at least 4.5:1', async ({ app }) => {
  const { page } = app
  const visiblePages = page.locator('.open-page:not(.covered), [role=dialog]')
  const paleTexts = new Set<string>()
  await app.enter('南山职业技术学院')
  // Turn off animations, because a text that is still fading in has less contrast.
  await page.addStyleTag({ content: '* { animation: none !important; transition: none !important }' })
  for (const [title, address, ...taps] of pagesToCheck) {
    await app.open(address)
    await visiblePages.getByRole('heading', { name: title }).waitFor()
    for (const tap of taps) {
      const target = visiblePages.locator(tap).first()
      await target.waitFor()
      for (const text of await page.evaluate(findPaleTexts)) paleTexts.add(text)
      if (tap !== taps.at(-1)) await target.click()
    }
  }
  expect([...paleTexts]).toEqual([])
})
