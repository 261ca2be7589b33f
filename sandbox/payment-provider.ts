// Simulates the payment provider with a page for one payment, and serves the files that the project's server exports of
// renewal orders.
import { Hono } from 'hono'
import { html } from 'hono/html'
import type { Project } from './data'
import { fileOf, pay } from './features/renewals'

/**
 * The buttons of the payment page. `report` is the result that the provider reports to the app; empty: none.
 * `notPaidAnswers` is how often the project's server still answers "not paid" after the payment. Without it, nothing is
 * paid.
 */
const outcomes = [
  { name: '确认付款', report: 'success', notPaidAnswers: 0 },
  { name: '付款后到账延迟', report: 'success', notPaidAnswers: 4 },
  { name: '付款后不返回结果', report: '', notPaidAnswers: 0 },
  { name: '付款后不返回结果，到账延迟', report: '', notPaidAnswers: 4 },
  { name: '付款失败', report: 'failed' },
  { name: '取消', report: 'cancelled' },
]

export const cashier = new Hono()
  .get('/', c => {
    const { out_trade_no, total_amount } = Object.fromEntries(new URLSearchParams(c.req.query('order')))
    return c.html(
      html`<!doctype html>
        <html lang="zh-CN">
          <meta charset="UTF-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <title>收银台</title>
          <style>
            body {
              padding: 24px;
              font:
                16px/1.6 -apple-system,
                'PingFang SC',
                'Noto Sans CJK SC',
                sans-serif;
              text-align: center;
            }
            button {
              width: 100%;
              margin-top: 12px;
              padding: 12px;
              font: inherit;
            }
          </style>
          <h1>￥${total_amount}</h1>
          <p>${out_trade_no}</p>
          ${outcomes.map(({ name }, at) => html`<button data-end="${at}">${name}</button>`)}
          <script>
            onclick = async ({ target }) => {
              if (!target.dataset.end) return
              const reply = await fetch('cashier/${out_trade_no}/' + target.dataset.end, { method: 'POST' })
              const report = await reply.text()
              if (report) opener?.postMessage({ payment: report }, '*')
              close()
            }
          </script>
        </html>`,
    )
  })
  .post('/:payment/:end', c => {
    const { report, notPaidAnswers } = outcomes[Number(c.req.param('end'))]
    if (notPaidAnswers !== undefined) pay(c.req.param('payment'), notPaidAnswers)
    return c.text(report)
  })

export const renewalFiles = (projects: Project[]) =>
  new Hono().get('/:appid/:name', c => {
    const { appid, name } = c.req.param()
    const project = projects.find(({ projectappid }) => projectappid === appid)!
    // The byte order mark at the start tells spreadsheet programs that the file is UTF-8.
    return c.body('\ufeff' + fileOf(project, name.replace('.csv', '')), 200, { 'content-type': 'text/csv' })
  })
