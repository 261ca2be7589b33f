import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { couponsOf } from '../sandbox/features/coupons'
import { requestsTo, test } from './app'

test('a coupon is created only once despite lost responses, then edited, limited and deleted', async ({
  app,
}) => {
  const { page, sandbox } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const dialogButton = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
  const save = page.getByRole('main').getByRole('button', { name: '确定' })
  const field = (name: string) => page.getByRole('textbox', { name, exact: true })
  const waitForDetail = (text: string) => page.getByRole('definition').filter({ hasText: text }).waitFor()
  const firstCard = page.getByRole('article').first()
  await app.takeClock()
  await app.enter('南山职业技术学院')
  await app.open('/pages/CouponPandect/CouponPandect')

  async function fillInCoupon(name: string) {
    await button('新增优惠券').click()
    await button('请选择获取条件').click()
    await dialogButton('人工发放').click()
    await field('名称').fill(name)
    await field('面额').fill(' 8.5 ')
    // The tap puts the cursor in front of the default value 0. Typing must replace it, instead of making it 300.
    await field('有效天数').click({ position: { x: 5, y: 10 } })
    await page.keyboard.type('30')
    await button('饮水').click()
    await button('请选择用户分组').click()
    await page.getByRole('checkbox', { name: '研究生' }).click()
    await dialogButton('确定').click()
  }

  // The first attempt never reaches the server. There is already a coupon of this name, which must not be taken for the
  // new one. The list shows the new one first.
  await fillInCoupon('研究生迎新')
  sandbox.next('addCouponPandect', { drop: true })
  await save.click()
  await app.waitUntilNotFound()
  await save.dblclick()
  await app.toast('添加成功~')
  await firstCard.getByText('研究生迎新').waitFor()
  const [, request, ...more] = requestsTo(app, 'addCouponPandect')
  expect(more).toEqual([])
  expect(request.cash_coupon).toMatchObject({
    condition: 5,
    money: 8.5,
    total_count: 0,
    validated_days: 30,
    use_limit: 'drinking',
    staff_group: [{ id: expect.any(String), name: '研究生' }],
  })

  // This coupon reaches the server late. Saving it again with a corrected name would create a second one.
  await fillInCoupon('停水 补偿')
  const { until, release } = holdResponse()
  sandbox.next('addCouponPandect', { late: until })
  await save.click()
  await app.waitUntilNotFound()
  release()
  const project = app.project('南山')
  await expect.poll(() => couponsOf(project)[0].name).toBe('停水 补偿')
  await field('名称').fill('停水补偿')
  await save.click()
  await page.getByRole('dialog').getByText('“停水 补偿”已于').waitFor()
  await dialogButton('取消').click()
  await page.goBack()
  await firstCard.getByText('停水 补偿').click()
  await waitForDetail('停水 补偿')
  expect(requestsTo(app, 'addCouponPandect')).toHaveLength(3)

  // The number is corrected when the operator leaves its field by tapping the button. Nothing is saved yet, so that the
  // operator sees the correction first.
  await button('编辑优惠券').click()
  await field('名称').fill('停水补偿金')
  await field('数量').fill('12.7')
  await save.click()
  await app.toast('数量不能是小数')
  expect(await field('数量').inputValue()).toBe('12')
  expect(requestsTo(app, 'changeCouponInfo')).toEqual([])
  await page.getByRole('alert').waitFor({ state: 'detached' })
  // A colleague makes the coupon available to residents, and then unavailable again with another amount.
  const [storedCoupon] = couponsOf(project)
  storedCoupon.status = 1
  await save.click()
  await app.toast('优惠券已开放或已售出，不能编辑')
  Object.assign(storedCoupon, { status: 0, money: 6 })
  await save.click()
  await app.toast('面额刚被修改')
  expect([await field('面额').inputValue(), await field('数量').inputValue()]).toEqual(['6', '12'])
  expect(requestsTo(app, 'changeCouponInfo')).toEqual([])
  await save.dblclick()
  await app.toast('修改成功~')
  await waitForDetail('停水补偿金')
  expect(requestsTo(app, 'changeCouponInfo')).toHaveLength(1)

  // While the coupon is available to residents, only its number can be changed.
  await page.goBack()
  await firstCard.getByText('停水补偿金').waitFor()
  await firstCard.getByRole('switch').click()
  await dialogButton('确定').click()
  await app.toast('开放成功~')
  await firstCard.getByText('停水补偿金').click()
  await button('点击发放').waitFor()
  expect(await button('删除优惠券').count()).toBe(0)
  await button('编辑优惠券').click()
  storedCoupon.total_count = 11
  for (const [count, message] of [
    ['300', '剩余数量刚被修改'],
    ['-1', '请输入正确的优惠劵数量'],
    ['', '优惠劵数量不能为空'],
    ['2147483648', '优惠劵数量的值超过最大值'],
    ['300', '修改成功~'],
  ]) {
    await field('剩余数量').fill(count)
    await dialogButton('确定').click()
    await app.toast(message)
  }
  await page.getByRole('listitem').filter({ hasText: '剩余数量' }).getByText('300').waitFor()

  await page.goBack()
  await firstCard.getByText('剩余数量：300').waitFor()
  await firstCard.getByRole('switch').click()
  await dialogButton('确定').click()
  await app.toast('关闭成功~')
  await firstCard.getByText('停水补偿金').click()
  await button('删除优惠券').click()
  await dialogButton('确定').click()
  await app.toast('删除成功~')
  await firstCard.getByText('研究生迎新').waitFor()
})
