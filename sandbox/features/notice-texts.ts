// Sample texts of notices, in the formats in which editors have saved them over the years.
import { pathOf } from '../pictures'

const page = (html: string) =>
  `<!DOCTYPE html><html lang="zh-CN"><head><meta charset="UTF-8"><style>#content{width:90%;margin:10px auto}</style>` +
  `</head><body><div id="content"> \n${html}</div></body><script></script></html>`

/** Returns the content of a page's text block. Undefined if the page has no such block, or several. */
export const pageContent = (html: string) =>
  /^<!DOCTYPE html>(?:(?!id="content").)*<div id="content">((?:(?!id="content").)+)<\/div><\/body>/is.exec(
    html,
  )?.[1]

const picture = `<p><img src="${pathOf('公告')}" width="100%" height="100%"></p>`

export const texts = {
  plain: page(
    '<p>各位同学：</p><p>因管网检修，<strong>明天 8:00 至 12:00</strong> 停水，请提前储水。</p><p><br></p>' +
      picture,
  ),
  table: page(
    '<p style="text-align: center;"><span style="color: rgb(224, 36, 36); font-size: 20px;">值班表</span></p>' +
      '<table border="1" cellspacing="0" style="width: 100%;"><tbody><tr><th>日期</th><th>师傅</th><th>电话</th></tr>' +
      '<tr><td style="background-color: rgb(255, 242, 204);">10月1日</td><td>欧阳师傅</td><td>400-820-0001</td></tr>' +
      '<tr><td colspan="2">其余日期</td><td>400-820-0002</td></tr></tbody></table>',
  ),
  // Each time it was saved, the editor has put another block around the text.
  nested: page('<div id="content"> \n<div id="content"> \n<p>九月烘干八折。</p></div></div>'),
  hostile: page(
    '<p>浴室临时开放。</p><script>parent.document.title = "script"</script>' +
      '<img src="x" onerror="parent.document.title = \'onerror\'"><p onclick="alert(1)">请走<a href="javascript:alert(1)">东门</a>。</p>',
  ),
  bare: '本周六更换滤芯，<b>当天请到一楼打水</b>。',
}
