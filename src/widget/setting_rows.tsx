import type { ComponentChildren } from 'preact'
import { Glyph } from './icons/glyph'
import styles from './setting_rows.module.css'

interface RowProps {
  /** As in CSS: the first and the last row of a group are round. */
  borderRadius?: string
}

export const Chevron = () => <Glyph name="chevronRight" size={24} color="var(--text-soft)" />

interface SubItemProps extends RowProps {
  title: string
  onTap: () => void
  /** A value, or a sign for it. */
  subText?: ComponentChildren
  /** A longer value: its first lines stand under the row. */
  detail?: string
  showArrow?: boolean
}

/** A setting that opens something. */
export const SubItem = ({ title, onTap, subText, detail, showArrow = true, borderRadius }: SubItemProps) => (
  <button class={styles.item} style={{ borderRadius }} onClick={onTap}>
    <span class={styles.title}>{title}</span>
    <span class={styles.subText}>{subText}</span>
    {showArrow && <Chevron />}
    {detail && <span class={styles.detail}>{detail}</span>}
  </button>
)

interface SubSwitchActionProps extends RowProps {
  title: string
  value: boolean
  /** Is told the new value; the switch turns when its owner draws it so. */
  onChange: (value: boolean) => void
  titleColor?: string
}

/** A setting that is on or off. */
export const SubSwitchAction = ({
  title,
  value,
  onChange,
  titleColor,
  borderRadius,
}: SubSwitchActionProps) => (
  <div class={styles.row} style={{ borderRadius }}>
    <span class={styles.title} style={{ color: titleColor }}>
      {title}
    </span>
    <button
      class={styles.switch}
      role="switch"
      aria-checked={value}
      aria-label={title}
      onClick={() => onChange(!value)}
    />
  </div>
)

interface SubTextActionProps extends RowProps {
  label: string
  value: string
  placeholder?: string
}

const LabelledValue = ({ label, value, placeholder }: SubTextActionProps) => (
  <>
    <span class={styles.label}>{label}</span>
    <span class={value ? styles.value : styles.placeholder}>{value || placeholder}</span>
  </>
)

/** A value that can only be read. */
export const SubTextAction = ({ borderRadius, ...value }: SubTextActionProps) => (
  <div class={styles.textRow} style={{ borderRadius }}>
    <LabelledValue {...value} />
  </div>
)

/** A value whose row opens its editor. */
export const SubTextArrowAction = ({
  label,
  value,
  onTap,
  borderRadius,
}: Omit<SubTextActionProps, 'placeholder'> & { onTap: () => void }) => (
  <button class={styles.textItem} style={{ borderRadius }} onClick={onTap}>
    <LabelledValue label={label} value={value} placeholder="未填写" />
    <Chevron />
  </button>
)
