import { pause } from '../../utils/pause'
import { unit } from '../screen'

/** In milliseconds. A picture that takes longer is left out, as it is on screen. */
const longestWait = 4000
const lookPause = 50

/** A PNG of an element as it is seen, in the pixels of this screen. What reaches out of it, as a shadow, is cut off. */
export async function capture(element: HTMLElement): Promise<Blob> {
  await picturesArrived(element)
  const { offsetWidth: width, offsetHeight: height } = element
  const copy = element.cloneNode(true) as HTMLElement
  Object.assign(copy.style, { margin: '0', width: `${width}px`, height: `${height}px`, boxShadow: 'none' })
  // A drawing that is shown as a picture may load nothing: it has to bring its own pictures and styles.
  await Promise.all(Array.from(copy.querySelectorAll('img'), embed))
  const style = document.createElement('style')
  style.textContent = Array.from(document.styleSheets, textOf).join('')
  const body = document.createElement('body')
  body.style.background = 'none'
  body.append(style, copy)

  const drawing = new Image()
  drawing.src = `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">` +
      `<foreignObject width="100%" height="100%">${asXml(body)}</foreignObject></svg>`,
  )}`
  await drawing.decode()
  const scale = devicePixelRatio * unit()
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  canvas.getContext('2d')!.drawImage(drawing, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob({ type: 'image/png' })
}

async function picturesArrived(element: HTMLElement) {
  const end = performance.now() + longestWait
  while (element.querySelector('[data-loading=true]') && performance.now() < end) await pause(lookPause)
}

const textOf = (sheet: CSSStyleSheet) => Array.from(sheet.cssRules, rule => rule.cssText).join('')

/** A name may hold a control character or half of a pair, and XML may not. */
const asXml = (node: Node) =>
  new XMLSerializer().serializeToString(node).replace(/(?![\t\n\r])[\p{Cc}\p{Cs}]/gu, '')

async function embed(image: HTMLImageElement) {
  try {
    const content = await (await fetch(image.src)).blob()
    const reader = new FileReader()
    await new Promise(resolve => {
      reader.onloadend = resolve
      reader.readAsDataURL(content)
    })
    image.src = reader.result as string
  } catch {
    image.style.visibility = 'hidden'
  }
}
