export { type AlbumPath, Media } from './chat'
