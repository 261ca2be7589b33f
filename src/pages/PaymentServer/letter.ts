// The template for the letter of usage. The operating company stamps it, and uploads a photo of it with each project.
import { Failure } from '@/api/failure'
import { GetPromiseLetterTemp } from '@/api/payment'
import { load } from '@/api/run-call'
import { copyText, host, isSafe } from '@/platform/host'
import { PAY_SERVER_ADDR } from '@/utils/settings'

async function findTemplate() {
  const address = await GetPromiseLetterTemp()
  if (isSafe(address, PAY_SERVER_ADDR)) return address
  throw new Failure('使用函地址错误', 'refused')
}

/** Saves the template on the phone. */
export const downloadTemplate = () =>
  load(
    async () => {
      const address = await findTemplate()
      const type = new URL(address).pathname.match(/\.\w{2,5}$/)?.[0] ?? '.pdf'
      return host.saveFile(address, `Brellin-${Date.now()}${type}`).catch(error => {
        console.warn(error)
        throw new Failure('下载失败', 'unanswered')
      })
    },
    { busy: '下载中...' },
  )

export async function copyTemplateAddress() {
  const { value } = await load(findTemplate, { busy: '' })
  if (value) await copyText(value, '复制成功')
}
