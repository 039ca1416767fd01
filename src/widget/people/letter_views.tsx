import { useEffect, useState } from 'preact/hooks'
import { eventBus } from '../../eventbus/event_bus'
import { LetterChangeEvent } from '../../eventbus/events'
import { useEvent } from '../use_event'
import styles from './letter_list.module.css'

function useCurrentLetter(): string {
  const [letter, setLetter] = useState('')
  useEvent(LetterChangeEvent, event => setLetter(event.letter))
  return letter
}

interface LetterIndexListViewProps {
  letters: string[]
  onTap: (letter: string) => void
}

/** The strip of letters at a list's right edge. */
export function LetterIndexListView({ letters, onTap }: LetterIndexListViewProps) {
  const current = useCurrentLetter()
  useEffect(() => () => eventBus.fire(new LetterChangeEvent('')), [])
  const tap = (letter: string) => {
    onTap(letter)
    eventBus.fire(new LetterChangeEvent(letter))
  }
  return (
    <div class={styles.strip} role="group" aria-label="字母索引">
      {letters.map(letter => (
        <button key={letter} aria-current={letter === current} onClick={() => tap(letter)}>
          <span>{letter}</span>
        </button>
      ))}
    </div>
  )
}

/** Names the letter of the rows at the top of the view. */
export function LetterFloatHeaderView() {
  const letter = useCurrentLetter()
  return letter ? (
    <p class={styles.floatingBar} role="status" aria-label="当前字母">
      {letter}
    </p>
  ) : null
}
