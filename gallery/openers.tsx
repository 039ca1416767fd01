import styles from './phone.module.css'

/** A link for each thing that is seen only once it's opened. */
export const Openers = ({ openers }: { openers: Record<string, () => unknown> }) => (
  <>
    {Object.entries(openers).map(([name, open]) => (
      <button key={name} id={name} class={styles.opener} onClick={open}>
        {name}
      </button>
    ))}
  </>
)
