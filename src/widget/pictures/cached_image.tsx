import type { ComponentChildren } from 'preact'
import { useEffect, useMemo, useRef, useState } from 'preact/hooks'
import { CleanCacheEvent } from '../../eventbus/events'
import { fetchInTurn } from '../../manager/files/source_url'
import { whenOnlineAgain } from '../../answers/when_online'
import styles from './cached_image.module.css'
import { forgetPicture, knownPicture, openPicture } from './picture_files'
import { Sight } from './sight'
import { useEvent, useRedraw } from '../use_event'

/** Whether a picture's value is a plain colour, "0xFF" and six digits. */
export const isColorText = (value: string) => value.length === 10 && value.includes('0xFF')

export interface CachedImageProps {
  /** A path, a web address, the key of a stored object, a colour text or nothing. The last two show nothing. */
  url: string
  /** In units; without it, as wide as the place it stands in. */
  width?: number
  height?: number
  fit?: 'fill' | 'cover' | 'contain' | 'fitWidth' | 'fitHeight'
  /** Shows the last picture until the next is decoded, in place of nothing. */
  keepOldImage?: boolean
  /** What it shows, in words; a picture without them is skipped by screen readers. */
  alt?: string
  /** Stands in the place of a file that is no picture. */
  failure?: ComponentChildren
}

const length = (units?: number) => (units === undefined ? '100%' : `${units}px`)

/**
 * Shows a picture from a file of this phone, fetched when it's missing. What can't be shown is transparent, so that
 * the caller's own background is seen.
 */
export function CachedImage({
  url,
  width,
  height,
  fit = 'cover',
  keepOldImage = true,
  alt = '',
  failure,
}: CachedImageProps) {
  const redraw = useRedraw()
  const [broken, setBroken] = useState<string>()
  const shown = useRef<string | undefined>(undefined)
  const isPicture = url !== '' && !isColorText(url)
  const missing = useRef<string | undefined>(undefined)
  const unreadable = useRef<string | undefined>(undefined)
  // The last picture stays until it is clear that there is no other.
  const last = missing.current === url ? undefined : shown.current
  shown.current = isPicture ? (knownPicture(url) ?? last) : undefined

  const box = useRef<HTMLSpanElement>(null)
  /** Of the load that counts: a later one ends it. */
  const sight = useRef<Sight | undefined>(undefined)
  const load = async () => {
    sight.current?.end()
    sight.current = undefined
    // Effects end a moment after the component, which may still hear something until then.
    if (!isPicture || !box.current) return
    missing.current = unreadable.current = undefined
    const own = (sight.current = new Sight(box.current))
    const { path, isFinal } = await fetchInTurn(url, own)
    const isOpen = path !== '' && (await openPicture(url, path))
    if (sight.current !== own) return
    own.end()
    if (!isOpen) missing.current = url
    if (path && !isOpen) unreadable.current = url
    if (!path && !isFinal) loadWhenOnline()
    redraw()
  }
  useEffect(() => void load(), [url])
  useEvent(CleanCacheEvent, () => void load())
  const loadWhenOnline = useMemo(() => whenOnlineAgain(() => missing.current === url && load()), [url])
  useEffect(
    () => () => {
      sight.current?.end()
      sight.current = undefined
    },
    [],
  )

  const source = shown.current
  // Whoever takes a picture of the screen waits for this.
  const isLoading = isPicture && !source && missing.current !== url
  return (
    <span
      ref={box}
      class={styles.box}
      style={{ width: length(width), height: length(height) }}
      data-loading={isLoading}
    >
      {source && source !== broken && (
        <img
          key={keepOldImage ? '' : source}
          class={styles[fit]}
          src={source}
          alt={alt}
          draggable={false}
          onError={() => {
            forgetPicture(url)
            setBroken(source)
          }}
        />
      )}
      {unreadable.current === url && failure}
    </span>
  )
}
