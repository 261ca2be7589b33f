import type { InputHTMLAttributes } from 'vue'

type Passed =
  | 'autocomplete'
  | 'disabled'
  | 'inert'
  | 'inputmode'
  | 'maxlength'
  | 'onClick'
  | 'onKeydown'
  | 'placeholder'
  | 'role'
  | 'tabindex'
  | 'type'

declare module 'vue' {
  /** What any component takes for the element that it draws. Other names must be its own props and events. */
  interface ComponentCustomProps extends Pick<InputHTMLAttributes, Passed> {}
}
