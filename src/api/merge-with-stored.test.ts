/*
 * Simulates colleagues who save a record while an operator has it open, and checks what the form
 * then contains, which error is thrown and which text is shown again. Each form goes through
 * `trackForm` before the operator's edits are assigned, since `mergeWithStored` and `ifChanged`
 * compare with that snapshot. Records and forms have the same shape here, so `structuredClone` can
 * convert one to the other. Several tests save twice, because the first save, even one that
 * reports a conflict, replaces the snapshot that the second relies on.
 */
import { expect, test } from 'vitest'
import { feedback } from '@/platform/feedback'
import { Failure } from './failure'
import { ifChanged, mergeWithStored, trackForm, type FormPart } from './merge-with-stored'

/**
 * `group` is in none of the `parts`, so a colleague's change to it is taken over without a
 * message.
 */
const stored = { name: '王伟', building: '1', room: '101', status: 0, tags: ['a', 'b'], group: 'x' }
type Form = typeof stored
const parts: FormPart<Form>[] = [
  ['姓名', 'name'],
  ['地址', 'building', 'room'],
  ['状态', 'status'],
  ['标签', 'tags'],
]

interface Case {
  /** The operator's changes in the form. */
  operatorChanges: Partial<Form>
  /** A colleague's changes since the form was opened. Undefined: the record was deleted. */
  colleagueChanges?: object
  message?: string
  /** How the form then differs from the original record. */
  result: Partial<Form>
}
/**
 * A part counts as a colleague's change only if the stored value matches neither the last seen,
 * the typed nor the last sent one. '1.50' matches 1.5 because both are compared as "1.5", and
 * ['b', 'a'] matches ['a', 'b'] because lists are sorted first.
 */
const cases: Record<string, Case> = {
  'nothing changed there': {
    operatorChanges: { name: '王薇' },
    colleagueChanges: {},
    result: { name: '王薇' },
  },
  'another field': {
    operatorChanges: { name: '王薇' },
    colleagueChanges: { status: 1 },
    message: '状态刚被修改',
    result: { name: '王薇', status: 1 },
  },
  'the same field': {
    operatorChanges: { name: '王薇' },
    colleagueChanges: { name: '王威' },
    message: '姓名刚被修改',
    result: { name: '王威' },
  },
  'one that only holds together with a changed one': {
    operatorChanges: { room: '102' },
    colleagueChanges: { building: '2', room: '201' },
    message: '地址刚被修改',
    result: { building: '2', room: '201' },
  },
  'to what was typed here': {
    operatorChanges: { status: 1 },
    colleagueChanges: { status: '1' },
    result: { status: 1 },
  },
  'to the number that was typed': {
    operatorChanges: { room: '1.50' },
    colleagueChanges: { room: 1.5 },
    result: { room: '1.50' },
  },
  'what nobody sees': {
    operatorChanges: { name: '王薇' },
    colleagueChanges: { group: 'y' },
    result: { name: '王薇', group: 'y' },
  },
  'only the order of what is ticked': {
    operatorChanges: {},
    colleagueChanges: { tags: ['b', 'a'] },
    result: {},
  },
  'all of it': { operatorChanges: { name: '王薇' }, message: '数据已不存在', result: { name: '王薇' } },
}
test.for(Object.entries(cases))(
  'a colleague has changed: %s',
  async ([, { operatorChanges, colleagueChanges, message, result }]) => {
    const form = Object.assign(trackForm(structuredClone(stored)), operatorChanges)
    const read = async () => colleagueChanges && ({ ...stored, ...colleagueChanges } as Form)
    // Success becomes an empty text, a failure something like "Error: 状态刚被修改，请核对后再保存".
    const save = () => mergeWithStored(form, parts, read, structuredClone).then(() => '', String)
    expect(await save()).toContain(message ?? '')
    expect(form).toEqual({ ...stored, ...result })
    // The operator has seen the colleague's changes now, so the next tap saves the form.
    if (colleagueChanges) expect(await save()).toBe('')
    expect(form).toEqual({ ...stored, ...result })
  },
)

test('a stored value is only checked if the operator has changed it, or if it is empty', () => {
  const form = trackForm({ name: '诸葛 新', phone: '' })
  // The check given here can't pass, so a field is listed exactly when `ifChanged` returns its
  // checks.
  const failedFields = () =>
    (['name', 'phone'] as const).filter(field => ifChanged(form, field, [false, '']).length)
  expect(failedFields()).toEqual(['phone'])
  form.name = '诸葛 二'
  expect(failedFields()).toEqual(['name', 'phone'])
})

test('if a colleague changes a field and then changes it back, the operator is told both times', async () => {
  const form = trackForm(structuredClone(stored))
  for (const status of [1, 0]) {
    // The first conflict makes 1 the last seen value and puts it into the form. The original 0
    // therefore matches nothing when it comes back, and is reported too.
    const save = () => mergeWithStored(form, parts, async () => ({ ...stored, status }), structuredClone)
    await expect(save()).rejects.toThrow('状态刚被修改')
    expect(form.status).toBe(status)
  }
})

test("if a colleague's text replaces what the operator has typed, a dialog shows the typed text to copy", async () => {
  const page = (text: string) =>
    `<!DOCTYPE html>\n<html><head><style>p { top: 0 }</style></head>\n<body>\n<div id="content"> \n${text}</div></body></html>`
  // Only `note`, `page` and `english` are shown again. `name` is too short, and the last three
  // have neither Chinese characters nor a letter after a space. Entities are decoded in a single
  // pass, so `&amp;lt;` ends as `&lt;` and not as `<`.
  const typed = {
    note: '水温<40度，请报修>谢谢\n明天检修',
    page: page('<h1>停水&nbsp;通知</h1><p>水温&lt;40度<br>&amp;lt; 请报修</p><p><br></p><p><b>谢谢</b></p>'),
    english: 'Closed tomorrow',
    name: '王薇',
    days: '1,2,3,4,5,6,7',
    until: '2027-01-01 23:59:59',
    link: 'https://example.com/a.png',
  }
  // Counts as the eighth changed part, but its text isn't shown, because the operator didn't write
  // it in this form.
  const unchangedFields = { old: '这是以前的备注，没有人改过' }
  const fields = Object.keys({ ...typed, ...unchangedFields }) as (keyof typeof typed)[]
  const withEachField = (value: string) =>
    Object.fromEntries(fields.map(field => [field, value])) as typeof typed
  const form = Object.assign(trackForm({ ...withEachField(''), ...unchangedFields }), typed)
  const parts = fields.map((field): FormPart<typeof typed> => [field, field])
  await expect(
    mergeWithStored(form, parts, async () => withEachField('新'), structuredClone),
  ).rejects.toThrow('刚被修改')
  expect(form).toEqual(withEachField('新'))
  expect(feedback.messages).toMatchObject([
    {
      title: 'note、page、english等8项刚被修改，您填写的是',
      text: `${typed.note}\n\n停水 通知\n水温<40度\n&lt; 请报修\n\n谢谢\n\nClosed tomorrow`,
      own: true,
    },
  ])
})

test("values that the server stores in another form aren't taken for a colleague's changes", async () => {
  const picture = (name: string) => new File([], name) as File | { url: string }
  const content = { text: '旧', link: '', pictures: [{ url: '/1' }] as ReturnType<typeof picture>[] }
  const form = trackForm(content)
  let storedContent = structuredClone(content)
  const save = async () => {
    const formParts: FormPart<typeof form>[] = [
      ['内容', 'text', 'link'],
      ['图片', 'pictures'],
    ]
    // Once there is a link, the stored text is empty, although the form keeps its own.
    const asStored = (form: typeof content) => (form.link ? { ...form, text: '' } : form)
    await mergeWithStored(form, formParts, async () => storedContent, structuredClone, asStored)
    storedContent = { ...asStored(form), pictures: [{ url: '/2' }] }
  }
  Object.assign(form, { link: '/a', pictures: [picture('1.png')] })
  await save()
  // The stored content is now an empty text with '/a'. That matches only what the first save sent,
  // not the last seen '旧' or the new '/b'.
  Object.assign(form, { link: '/b', pictures: [picture('2.png')] })
  await save()
  expect(form).toMatchObject({ text: '旧', link: '/b', pictures: [{ name: '2.png' }] })
})

test("a form's own lost save isn't taken for a colleague's; nothing is saved if the record can't load", async () => {
  let storedRecord = structuredClone(stored)
  const form = trackForm(structuredClone(stored))
  const save = async () => {
    await mergeWithStored(form, parts, async () => storedRecord, structuredClone)
    // The form isn't told that this was stored, as when the response is lost.
    storedRecord = structuredClone(form)
  }
  form.name = '王薇'
  await save()
  // Back to the original name while 王薇 is stored: only the remembered last sent value shows that
  // this was the form's own change.
  form.name = '王伟'
  await save()
  expect(storedRecord.name).toBe('王伟')

  const failToRead = async () => {
    throw new Failure('网络错误', 'unanswered')
  }
  // The read comes before the change, so an unanswered one becomes `refused`: nothing can have
  // been saved.
  await expect(mergeWithStored(form, parts, failToRead, structuredClone)).rejects.toMatchObject({
    message: '网络错误，没有提交',
    kind: 'refused',
  })
})
