import type { DictItem } from '@/api/dictionary'

/** A row of a `GlobalForm`. */
export interface FormItem<Key extends string = string> {
  key: Key
  label: string
  /** "Input", unless said here. An "Address" is drawn by the page, in the slot named as the key. */
  inputType?: 'Textarea' | 'Date' | 'Select' | 'Address'
  /** Draws the mark. */
  required?: boolean
  /** They go to the row. Its `disabled` overrides the form's. */
  inputProps?: { disabled?: boolean; type?: string; maxlength?: number; entries?: readonly DictItem[] }
}
