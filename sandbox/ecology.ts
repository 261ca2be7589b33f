// Replaces the website in the tab "生态" with a start page and the two pages that it links to.
import { Hono } from 'hono'
import { html } from 'hono/html'

const tips = [
  ['淋浴少三分钟', '一次约省水 25 升，也省下烧热它的电。'],
  ['满桶再洗', '两次半桶的用水，比一次满桶多四成。'],
  ['看见滴漏就报修', '一个滴水的龙头，一天能漏掉 70 升。'],
]

const report = [
  ['节约用水', '1,286 吨'],
  ['节约用电', '3,940 度'],
  ['参与同学', '2,317 人'],
]

const page = (title: string, body: unknown) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="UTF-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>${title}</title>
      <style>
        body {
          margin: 0;
          padding: 24px 20px;
          background: linear-gradient(#e3f3e8, #f7faf8 320px) no-repeat #f7faf8;
          color: #24402f;
          font:
            15px/1.6 -apple-system,
            'PingFang SC',
            'Noto Sans CJK SC',
            'Noto Sans SC',
            Roboto,
            sans-serif;
        }
        h1 {
          margin: 0 0 4px;
          font-size: 24px;
        }
        section,
        a {
          display: block;
          margin-top: 14px;
          padding: 16px;
          border-radius: 12px;
          background: #fff;
          color: inherit;
          text-decoration: none;
        }
        a::after {
          float: right;
          color: #8fb59c;
          content: '›';
        }
        button {
          width: 100%;
          margin-top: 20px;
          padding: 12px;
          border: 0;
          border-radius: 24px;
          background: #3c9a5f;
          color: #fff;
          font: inherit;
        }
      </style>
      <h1>${title}</h1>
      ${body}
    </html>`

const rows = (all: string[][]) =>
  all.map(([name, text]) => html`<section><strong>${name}</strong><br />${text}</section>`)

export const ecology = new Hono()
  .get('/', c =>
    c.html(
      page(
        '绿色校园',
        html`和同学们一起，把水和电用在需要的地方。
          <a href="ecology/tips">节水小知识</a>
          <a href="ecology/report">本月生态报告</a>
          <button>今日打卡</button>
          <script>
            const button = document.querySelector('button')
            button.onclick = () => parent.postMessage('check-in', '*')
            addEventListener('message', ({ data }) => {
              if (data.payload === 'true') button.textContent = '已打卡'
            })
          </script>`,
      ),
    ),
  )
  .get('/tips', c => c.html(page('节水小知识', html`${rows(tips)}<a href="report">本月生态报告</a>`)))
  .get('/report', c => c.html(page('本月生态报告', rows(report))))
