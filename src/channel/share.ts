import { text } from '../model/json'
import { methodChannel } from './method_channel'

const call = methodChannel('share')

/**
 * Offers a private file to other apps, as `title` with the ending that its content asks for, and waits until the
 * sheet has closed. A phone without such a sheet gives the file to the user and answers where he will find it;
 * otherwise the answer is empty.
 */
export const shareFile = (path: string, title: string) => call('shareFile', text(), { path, title })
