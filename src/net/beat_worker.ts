// Wakes a hidden page, whose own timers are held back.
onmessage = ({ data: milliseconds }: MessageEvent<number>) => {
  setInterval(() => postMessage(undefined), milliseconds)
}
