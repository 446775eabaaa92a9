// Posts an empty message at the interval that it receives in milliseconds.
addEventListener('message', ({ data }) => setInterval(() => postMessage(null), data))
