/*
 * Draws the icon types and glyphs at 24 and at 96 pixels, once in black and once in white, so that
 * flaws of shape or stroke show at both sizes. Ground does the drawing and the default export
 * renders it twice, changing only the CSS class and the icon colour. The extra paints are shared
 * by both grounds.
 */
import { CustomIcon } from '../src/widget/icons/custom_icon'
import { CustomIconButton } from '../src/widget/icons/custom_icon_button'
import { Glyph, glyphNames } from '../src/widget/icons/glyph'
import { IconType } from '../src/widget/icons/icon_type'
import { IconSecretPainter } from '../src/widget/icons/people_painters'
import styles from './icons_page.module.css'

// A second and a third colour that stand out on both grounds and from each other.
const paints = { color2: '#c4f516', color3: '#f82045' }

/**
 * The ground's name prefixes the ids, as in light-ArrowBack and dark-ArrowBack, which keeps them
 * apart though the same figures are rendered twice. IconSecretPainter is spread in beside
 * IconType, so its own name becomes its caption. The second button is given no onPressed, which
 * makes it the "off" one.
 */
const Ground = ({ ground, iconColor }: { ground: string; iconColor: string }) => (
  <section class={`${styles.ground} ${styles[ground]}`}>
    {Object.entries({ ...IconType, IconSecretPainter }).map(([type, iconType]) => (
      <figure key={type} id={`${ground}-${type}`}>
        <CustomIcon iconType={iconType} iconWidth={24} strokeWidth={1.5} iconColor={iconColor} {...paints} />
        <CustomIcon iconType={iconType} iconWidth={96} strokeWidth={4} iconColor={iconColor} {...paints} />
        <figcaption>{type}</figcaption>
      </figure>
    ))}
    {glyphNames.map(name => (
      <figure key={name} id={`${ground}-glyph-${name}`}>
        <Glyph name={name} size={24} />
        <Glyph name={name} size={96} />
        <figcaption>Glyph {name}</figcaption>
      </figure>
    ))}
    <figure>
      <CustomIconButton
        iconType={IconType.ArrowBack}
        size={50}
        strokeWidth={2.4}
        iconColor={iconColor}
        overlayColor={`rgb(from ${iconColor} r g b / .2)`}
        label="返回"
        onPressed={() => {}}
      />
      <CustomIconButton
        iconType={IconType.Menu}
        size={50}
        strokeWidth={2.5}
        iconColor={iconColor}
        label="菜单"
      />
      <figcaption>CustomIconButton, on and off</figcaption>
    </figure>
  </section>
)

export default () => (
  <>
    <Ground ground="light" iconColor="#000" />
    <Ground ground="dark" iconColor="#fff" />
  </>
)
