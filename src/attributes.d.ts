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
  /**
   * The HTML attributes that can be set on any component, which passes them on to its element. All others must be props
   * or events of the component, so that misspelt names are type errors.
   */
  interface ComponentCustomProps extends Pick<InputHTMLAttributes, Passed> {}
}
