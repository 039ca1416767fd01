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
  return new Promise(resolve => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
  })
}
