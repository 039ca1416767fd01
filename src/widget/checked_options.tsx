import { type ComponentChildren, Fragment } from 'preact'
import styles from './checked_options.module.css'
import { CustomIcon } from './icons/custom_icon'
import { Glyph } from './icons/glyph'
import type { IconType } from './icons/icon_type'

export interface CheckedOption<Value> {
  value: Value
  title: string
  icon?: IconType
  /** One grey line under the title. */
  description?: ComponentChildren
}

interface CheckedOptionsProps<Value> {
  /** What is chosen here, for a screen reader. */
  label: string
  options: readonly CheckedOption<Value>[]
  selected: Value
  /** Also hears a tap on the row that is checked already. */
  onSelect: (value: Value) => void
  /** Stands under the row that is checked. */
  children?: ComponentChildren
}

/** White rows of which one has a check mark. */
export const CheckedOptions = <Value,>({
  label,
  options,
  selected,
  onSelect,
  children,
}: CheckedOptionsProps<Value>) => (
  <div class={styles.options} role="radiogroup" aria-label={label}>
    {options.map(({ value, title, icon, description }) => (
      <Fragment key={title}>
        <button
          class={styles.option}
          role="radio"
          aria-label={title}
          aria-checked={value === selected}
          onClick={() => onSelect(value)}
        >
          {icon && <CustomIcon iconType={icon} iconWidth={22} iconColor="#000" strokeWidth={1.6} />}
          <span class={styles.texts}>
            {title}
            {description && <small>{description}</small>}
          </span>
          {value === selected && <Glyph name="done" size={24} />}
        </button>
        {value === selected && children}
      </Fragment>
    ))}
  </div>
)
