import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useMemo, useRef } from 'preact/hooks'
import type { AIActor } from '../../../model/ai_actor'
import { appNavigator } from '../../../navigation/navigator'
import { Glyph } from '../../../widget/icons/glyph'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { LimitedField } from '../../../widget/text/limited_field'
import { useRedraw } from '../../../widget/use_event'
import shared from '../actor.module.css'
import type { EditAIActorPageState } from './actor_form_state'
import styles from './portrait_section.module.css'
import type { Portrait, Portraits } from './portraits'

const promptHint = '描述你的角色形象，AI智能生成'
const longestPrompt = 500

/** For a new actor. Until there is a picture, the description stands beside the album's tile. */
export const FirstPortraits = ({ portraits }: { portraits: Portraits }) => (
  <div class={styles.section} data-empty={portraits.avatarImages.length === 0}>
    <PortraitStrip portraits={portraits} />
    <div class={styles.prompt}>
      <Prompt portraits={portraits} />
    </div>
  </div>
)

/** For an actor that has a portrait: smaller tiles, and the description folded until it is wanted. */
export function NewPortraits({ state }: { state: EditAIActorPageState }) {
  const { portraits, isPromptFolded } = state
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => box.current!.querySelector('textarea')?.focus(), [isPromptFolded])
  return (
    <div class={`${styles.section} ${styles.small}`}>
      <PortraitStrip portraits={portraits}>
        <CurrentTile actor={state.actor} />
      </PortraitStrip>
      <div ref={box} class={styles.prompt} data-folded={isPromptFolded}>
        {isPromptFolded ? (
          <button class={styles.hint} onClick={() => (state.isPromptFolded = false)}>
            {promptHint}
          </button>
        ) : (
          <Prompt portraits={portraits} />
        )}
      </div>
    </div>
  )
}

function Prompt({ portraits }: { portraits: Portraits }) {
  // A keystroke draws only this, and not the form.
  const redraw = useRedraw()
  const describe = (text: string) => {
    portraits.prompt = text
    redraw()
  }
  return (
    <>
      <label class={styles.field}>
        <LimitedField
          label="角色形象描述"
          hint={promptHint}
          limit={longestPrompt}
          maxLines={2}
          value={portraits.prompt}
          onChange={describe}
        />
      </label>
      <button
        class={`${shared.blackPill} ${styles.generate}`}
        aria-label="AI生成"
        aria-busy={portraits.isGeneratingAvatar}
        onClick={() => void portraits.createAIActorAvatar()}
      >
        {portraits.isGeneratingAvatar ? <LoadingView dotSize={6} spacing={4} /> : 'AI生成'}
      </button>
    </>
  )
}

/** `children` stand between the album's tile and the pictures. */
function PortraitStrip({ portraits, children }: { portraits: Portraits; children?: ComponentChildren }) {
  const { avatarImages, selectedAvatarIndex } = portraits
  const tiles = useRef<HTMLDivElement>(null)
  // The browser would stay with the tile that it showed, and hide those that have come before it.
  useLayoutEffect(() => void (tiles.current!.scrollLeft = 0), [avatarImages[0]])
  // Each change draws the form again, but not these.
  const pictures = useMemo(
    () =>
      avatarImages.map((portrait, index) => <Tile key={portrait.url} {...{ portraits, portrait, index }} />),
    [avatarImages.map(({ url }) => url).join(), selectedAvatarIndex],
  )
  return (
    <div class={styles.strip}>
      <button class={styles.album} onClick={() => void portraits.selectPhoto()}>
        <Glyph name="add" size={24} />
        从相册选取
      </button>
      <div ref={tiles} class={styles.tiles} role="radiogroup" aria-label="角色形象">
        {children}
        {pictures}
      </div>
    </div>
  )
}

function CurrentTile({ actor }: { actor: AIActor | undefined }) {
  const { avatarLarge: largePath = '', avatarThumbnail: thumbnailPath = '' } = actor ?? {}
  return (
    <button
      class={styles.tile}
      disabled={!actor}
      onClick={() => void appNavigator.push('/imageDetail', { largePath, thumbnailPath, isLocal: false })}
    >
      <CachedImage url={thumbnailPath} />
      <span class={styles.band}>当前头像</span>
    </button>
  )
}

function Tile({ portraits, portrait, index }: { portraits: Portraits; portrait: Portrait; index: number }) {
  const name = `形象${index + 1}`
  const isSelected = index === portraits.selectedAvatarIndex
  const viewed = { largePath: '', thumbnailPath: '', imageBytes: portrait.bytes, isLocal: true }
  return (
    <div class={styles.tile}>
      <button aria-label={`查看${name}`} onClick={() => void appNavigator.push('/imageDetail', viewed)}>
        <img src={portrait.url} alt="" draggable={false} />
        <span class={styles.band} />
      </button>
      <button class={styles.remove} aria-label={`删除${name}`} onClick={() => portraits.remove(index)}>
        <Glyph name="close" size={16} />
      </button>
      <button
        class={styles.choice}
        role="radio"
        aria-label={name}
        aria-checked={isSelected}
        onClick={() => portraits.select(index)}
      >
        {isSelected && <Glyph name="done" size={18} />}
      </button>
    </div>
  )
}
