import type { HtmlTagDescriptor, Plugin } from 'vite'

const firstScreen = '/src/page/login/login_page.tsx'

/**
 * Names in the page what a first visit needs next, which the browser would otherwise find one round trip at a time. The
 * service worker keeps the page without it.
 */
export function firstScreenHints(): Plugin {
  return {
    name: 'first-screen-hints',
    apply: 'build',
    transformIndexHtml(html, { bundle = {} }) {
      const files = Object.values(bundle)
      const chunks = new Set(
        files.filter(file => file.type === 'chunk' && file.moduleIds.some(id => id.endsWith(firstScreen))),
      )
      const hints = new Map<string, HtmlTagDescriptor['attrs']>()
      // A set is walked with all that is added on the way.
      for (const chunk of chunks) {
        if (chunk.type !== 'chunk') continue
        hints.set(chunk.fileName, { rel: 'modulepreload', crossorigin: true })
        for (const style of chunk.viteMetadata?.importedCss ?? [])
          hints.set(style, { rel: 'preload', as: 'style', crossorigin: true })
        for (const name of chunk.imports) chunks.add(bundle[name]!)
      }
      const worker = files.find(({ fileName }) => fileName.includes('database_worker'))
      if (worker) hints.set(worker.fileName, { rel: 'prefetch' })
      return [...hints]
        .filter(([name]) => !html.includes(name))
        .map(([name, attrs]) => ({
          tag: 'link',
          attrs: { ...attrs, href: `/${name}`, 'data-first-visit': true },
          injectTo: 'head',
        }))
    },
  }
}
