// The Tiptap extensions for `HtmlEditor`. They preserve the formatting of texts that were written in other editors,
// although `HtmlEditor` has no buttons for it.
import { Extension, Mark, Node } from '@tiptap/core'
import Image from '@tiptap/extension-image'
import { Table, TableCell, TableHeader, TableRow } from '@tiptap/extension-table'
import { TextStyle } from '@tiptap/extension-text-style'
import StarterKit from '@tiptap/starter-kit'

const plainAttributes = (...names: string[]) =>
  Object.fromEntries(names.map(name => [name, { default: null }]))

const FormattingAttributes = Extension.create({
  name: 'formattingAttributes',
  addGlobalAttributes: () => [
    { types: '*', attributes: { style: { default: null, parseHTML: ({ style }) => style.cssText || null } } },
    { types: ['table'], attributes: plainAttributes('width', 'border', 'cellpadding', 'cellspacing') },
    { types: ['font'], attributes: plainAttributes('color', 'size', 'face') },
    {
      types: ['tableCell', 'tableHeader'],
      attributes: plainAttributes('width', 'height', 'bgcolor', 'valign'),
    },
  ],
})

/** Formatting that has its own tags. */
const marks = ['font', 'sub', 'sup'].map(tag =>
  Mark.create({
    name: tag,
    parseHTML: () => [{ tag }],
    renderHTML: ({ HTMLAttributes }) => [tag, HTMLAttributes, 0],
  }),
)

const BLOCKS = 'div, p, table, ul, ol, h1, h2, h3, h4, h5, h6, blockquote, pre, hr'

/** A line in a `div`. Some editors write these instead of paragraphs, which have margins. */
const Line = Node.create({
  name: 'line',
  group: 'block',
  content: 'inline*',
  // A `div` that contains blocks isn't a line. Browsers on older phones don't support ":has".
  parseHTML: () => [{ tag: 'div', getAttrs: div => (div.querySelector(BLOCKS) ? false : null) }],
  renderHTML: ({ HTMLAttributes }) => ['div', HTMLAttributes, 0],
})

/** Table cells can contain lines without a paragraph, whose margins would make the table higher. */
const content = '(line | block)+'

export const htmlExtensions = [
  StarterKit.configure({
    link: {
      openOnClick: false,
      autolink: false,
      linkOnPaste: false,
      HTMLAttributes: { target: null, rel: null },
    },
  }),
  Table.extend({
    renderHTML: ({ HTMLAttributes }) => ['table', HTMLAttributes, ['tbody', 0]],
    addNodeView: null,
  }),
  TableRow,
  TableCell.extend({ content }),
  TableHeader.extend({ content }),
  TextStyle,
  ...marks,
  Image.configure({ inline: true, allowBase64: true }),
  Line,
  FormattingAttributes,
]
