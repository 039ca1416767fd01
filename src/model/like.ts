export { SimpleLike } from './marked_object'
