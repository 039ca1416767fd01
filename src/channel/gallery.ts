import { phone } from './phone'

/** Lets the user choose a picture of his own; nothing when he changes his mind. */
export const pickImage = () => phone().invoke('gallery', 'pickImage') as Promise<Blob | undefined>
