import { expect } from 'vitest'
import { test } from './app'

/** Returns all visible texts with a contrast below 4.5:1, with their contrast. Runs inside the page. */
function paleTexts() {
  /** Red, green and blue, each multiplied by the opacity, and the opacity. */
  type Colour = number[]
  const read = (text: string): Colour => {
    const [red, green, blue, opacity = 1] = text.match(/[\d.]+/g)!.map(Number)
    return [red * opacity, green * opacity, blue * opacity, opacity]
  }
  const over = (top: Colour, under: Colour) => top.map((part, at) => part + under[at] * (1 - top[3]))
  const lightOf = (colour: Colour) => {
    const [red, green, blue] = colour.map(part => ((part / 255 + 0.055) / 1.055) ** 2.4)
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
  }

  /** Returns the contrast between a text and its background. On a gradient, the lowest one counts. */
  function contrast(element: Element, colour: string) {
    let pairs = [[read(colour), [0, 0, 0, 0]]]
    for (let at: Element | null = element; at; at = at.parentElement) {
      const { backgroundColor, backgroundImage, opacity } = getComputedStyle(at)
      const plain = read(backgroundColor)
      const stops = backgroundImage.match(/rgba?\([^)]+\)/g)
      const grounds = stops?.map(stop => over(read(stop), plain)) ?? [plain]
      const faded = (top: Colour, ground: Colour) => over(top, ground).map(part => part * Number(opacity))
      pairs = pairs.flatMap(pair => grounds.map(ground => pair.map(top => faded(top, ground))))
    }
    const ratios = pairs.map(pair => {
      const [dark, light] = pair.map(top => lightOf(over(top, [255, 255, 255, 1]))).sort((a, b) => a - b)
      return light / dark
    })
    return Math.min(...ratios)
  }

  const found: string[] = []
  function check(element: Element, text: string, colour: string) {
    const seen = text.trim() && element.checkVisibility({ visibilityProperty: true })
    if (!seen || element.closest(':disabled, [inert], .faded')) return
    const ratio = contrast(element, colour)
    if (ratio < 4.5) found.push(`${ratio.toFixed(1)} ${text.trim()} (${element.parentElement?.className})`)
  }
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement!
    const { color, fill } = getComputedStyle(element)
    check(element, texts.currentNode.textContent!, element.closest('svg') ? fill : color)
  }
  for (const field of document.querySelectorAll<HTMLInputElement>('input, textarea'))
    if (!field.value) check(field, field.placeholder, getComputedStyle(field, '::placeholder').color)
  return found
}

/**
 * The title of a page, its address, and the elements to tap there, one after the other. The test only waits for the
 * last one.
 */
const jobs = [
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
  const seen = page.locator('.open-page:not(.covered), [role=dialog]')
  const pale = new Set<string>()
  await app.enter('南山职业技术学院')
  // Turn off animations, because a text that is still fading in has less contrast.
  await page.addStyleTag({ content: '* { animation: none !important; transition: none !important }' })
  for (const [title, address, ...taps] of jobs) {
    await app.open(address)
    await seen.getByRole('heading', { name: title }).waitFor()
    for (const tap of taps) {
      const target = seen.locator(tap).first()
      await target.waitFor()
      for (const text of await page.evaluate(paleTexts)) pale.add(text)
      if (tap !== taps.at(-1)) await target.click()
    }
  }
  expect([...pale]).toEqual([])
})
