const MAX_BYTES = 16_384;

/** The body of a short answer; one that goes on is given up early, whatever its head has promised. */
export async function readBoundedText(response: Response): Promise<string> {
  const tooLong = () => new RangeError(`The answer is longer than ${MAX_BYTES} bytes`);
  if (Number(response.headers.get('content-length')) > MAX_BYTES) throw tooLong();
  if (!response.body) return '';
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  let bytes = 0;
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return text + decoder.decode();
      bytes += value.byteLength;
      if (bytes > MAX_BYTES) {
        await reader.cancel();
        throw tooLong();
      }
      text += decoder.decode(value, { stream: true });
    }
  } finally {
    reader.releaseLock();
  }
}
