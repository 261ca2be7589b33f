/*
 * Takes a resident's face photo from a picture drawn in the browser to the one that reaches the
 * sandbox. takePhoto builds a file of an exact size in the page's file field, and describePicture
 * later loads the uploaded picture and measures it. Replies are queued with sandbox.next before
 * the step that asks for them, and the requests are read back from sandbox.calls.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './app'

const MB = 1024 * 1024

/**
 * Selects a photo of this size, taken in portrait format. Phones store it in landscape format, with a note that it has
 * to be rotated.
 */
const takePhoto = (page: Page, bytes: number) =>
  page.locator('input[type=file]').evaluate(async (field: HTMLInputElement, bytes) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 2400, height: 1800 })
    const surface = canvas.getContext('2d')!
    for (const [at, colour] of ['red', 'blue'].entries()) {
      surface.fillStyle = colour
      // The stored picture is red on the left and blue on the right. Rotated upright, red is at
      // the top, so a lost or wrong rotation shows in the colours.
      surface.fillRect(at * 1200, 0, 1200, 1800)
    }
    const jpeg = await new Promise<Blob>(resolve => canvas.toBlob(blob => resolve(blob!), 'image/jpeg'))
    const note = '\xff\xe1\0\x22Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0'
    const rotationNote = Uint8Array.from(note, letter => letter.charCodeAt(0))
    // Zeros behind the image data fill the file up to the requested size. The size must not be
    // less than the JPEG and the note together, as a negative length throws.
    const padding = new Uint8Array(bytes - jpeg.size - rotationNote.length)
    const parts = [jpeg.slice(0, 2), rotationNote, jpeg.slice(2), padding]
    const transfer = new DataTransfer()
    transfer.items.add(new File(parts, 'photo.jpg', { type: 'image/jpeg' }))
    field.files = transfer.files
    // Assigning files from a script fires no change event.
    field.dispatchEvent(new Event('change'))
  }, bytes)

/** Returns the width and height of a picture, and the colours at its top and bottom. */
const describePicture = (page: Page, address: string) =>
  page.evaluate(async source => {
    const image = Object.assign(new Image(), { src: source })
    await image.decode()
    const { naturalWidth: width, naturalHeight: height } = image
    const surface = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
    surface.drawImage(image, 0, 0)
    // JPEG doesn't keep colours exactly, so the red channel is compared with a middle value.
    const colour = (y: number) => (surface.getImageData(9, y, 1, 1).data[0] > 128 ? 'red' : 'blue')
    return [width, height, colour(9), colour(height - 9)]
  }, address)

test("a resident's face photo is compressed and uploaded, and replaced the next time", async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  const resident = { id: 'resident-1', sex: 0, name: '张 & 三', phone: '' }
  const open = async () => {
    sandbox.next('getUserWhiteListDetail', { data: resident })
    await app.open('/pages/UserAdmin/FaceCollect/FaceCollect?userId=resident-1')
    await page.getByText(resident.name).waitFor()
  }
  const upload = page.getByRole('button', { name: '上传', exact: true })
  const requests = (key: string) => sandbox.calls.filter(call => call.key === key).map(({ fields }) => fields)

  await open()
  await takePhoto(page, 11 * MB)
  await upload.click()
  await app.toast('图片过大，请重新选择！')
  await page.getByRole('button', { name: '删除图片1' }).click()
  await upload.click()
  await app.toast('未检测到人脸录入，请录入后进行上传')

  await takePhoto(page, 8 * MB)
  await page.getByRole('button', { name: '查看图片1' }).tap()
  await page.getByRole('dialog', { name: '查看图片' }).waitFor()
  await page.goBack()
  await page.getByRole('dialog', { name: '查看图片' }).waitFor({ state: 'hidden' })

  sandbox.next('addFace', { error: '照片不清晰' })
  // Both clicks happen in one call inside the page, with no round trip between them. Only one
  // request may result.
  await upload.evaluate((button: HTMLElement) => [1, 2].forEach(() => button.click()))
  await app.toast('照片不清晰')
  expect(requests('addFace')).toHaveLength(1)
  await upload.click()
  await app.toast('人脸信息录入成功~')
  await page.getByRole('navigation').waitFor()
  expect(requests('addFace')).toHaveLength(2)
  const { face_image, ...face } = requests('addFace')[1].add_face_args as Record<string, string>
  expect(face).toMatchObject({ staff_id: 'resident-1', gender: 1, name: '张 & 三', async: true })
  // Upright, the photo is 1800 x 2400. Scaled by 5/6, that gives 1500 x 2000.
  expect(await describePicture(page, face_image)).toEqual([1500, 2000, 'red', 'blue'])

  await open()
  await takePhoto(page, 8 * MB)
  await upload.click()
  await page.getByRole('navigation').waitFor()
  expect(requests('refreshFace')).toHaveLength(1)
})
