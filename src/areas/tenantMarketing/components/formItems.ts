import type { DictItem } from '@/api/dictionary'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

/** A row of a `GlobalForm`. */
export interface FormItem<Key extends string = string> {
  key: Key
  label: string
  /** "Input", unless said here. An "Address" is drawn by the page, in the slot named as the key. */
  inputType?: 'Textarea' | 'Date' | 'Select' | 'Address'
  /** Draws the mark. What is checked, `rules` say. */
  required?: boolean
  rules?: { required?: boolean; pattern?: (text: unknown) => boolean }
  /** They go to the row. Its `disabled` overrides the form's. */
  inputProps?: { disabled?: boolean; type?: string; maxlength?: number; entries?: readonly DictItem[] }
}

export const placeholderOf = ({ label, inputType = 'Textarea' }: FormItem) =>
  `${inputType === 'Textarea' ? '请输入' : '请选择'}${label}`

/** What is wrong with a record, from its first row down. */
export const validate = <Form extends object>(items: FormItem<keyof Form & string>[], form: Form) =>
  items.flatMap((item): Check[] => {
    const { required, pattern } = item.rules ?? {}
    const value = form[item.key]
    return [
      [required && isEmpty(value), placeholderOf(item)],
      [pattern && !isEmpty(value) && !pattern(value), `请输入正确的${item.label}`],
    ]
  })
