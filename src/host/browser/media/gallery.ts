import { pickFiles } from '../pick_files'

export const open = () => ({
  /** A picture of the user's choice; nothing when he changes his mind. */
  pickImage: async (): Promise<Blob | undefined> => (await pickFiles('image/*', { multiple: false }))[0],
})
