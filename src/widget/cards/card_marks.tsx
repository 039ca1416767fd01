import { LogoView } from '../logo_view'
import { QrCode } from '../qr_code'
import styles from './card_marks.module.css'

/** Says which app a card comes from. Its logo is round without a `borderRadius`. */
export const CardBrand = ({ borderRadius = 18 }: { borderRadius?: number }) => (
  <div class={styles.brand}>
    <LogoView size={35} borderRadius={borderRadius} />
    zelmar·AI语音社交
  </div>
)

/** The foot of a card: where it comes from, what its code leads to, and the code once `url` is known. */
export const CardFooter = ({ caption, url }: { caption: string; url: string }) => (
  <div class={styles.footer}>
    <div>
      <CardBrand />
      <p>{caption}</p>
    </div>
    <QrCode text={url} size={80} />
  </div>
)
