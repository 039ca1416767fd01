// A burst of messages is decrypted here without holding up what the user does, and the connection is kept alive in time
// also while the page is hidden, whose own timers are held back.
import { holdConnection, type ToHolder } from './push_holder'

const hear = holdConnection(message => postMessage(message))
onmessage = ({ data }: MessageEvent<ToHolder>) => hear(data)
