/** The browser forgets a field that nobody holds, and with it what is chosen there. */
const openFields = new Set<HTMLInputElement>()

/**
 * Lets the user choose files in the phone's own picker. It opens only shortly after a tap: without one, and when the
 * user changes his mind, there are no files.
 */
export async function pickFiles(accept: string, { multiple = true } = {}): Promise<File[]> {
  if (!navigator.userActivation.isActive) return []
  const input = document.createElement('input')
  input.type = 'file'
  input.multiple = multiple
  input.accept = accept
  openFields.add(input)
  const chosen = new Promise<File[]>(resolve => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
  })
  return chosen.finally(() => openFields.delete(input))
}
