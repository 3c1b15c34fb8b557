/** The samples as whole numbers of 16 bits, as the speech backend takes them. */
export function floatToInt16(samples: Float32Array): Int16Array<ArrayBuffer> {
  return Int16Array.from(samples, (sample) => {
    const within = Math.max(-1, Math.min(1, sample));
    return within * (within < 0 ? 32_768 : 32_767);
  });
}

export function tagFrame(pcm: Int16Array, kind: number): ArrayBuffer {
  const tagged = new Uint8Array(1 + pcm.byteLength);
  tagged[0] = kind;
  tagged.set(new Uint8Array(pcm.buffer, pcm.byteOffset, pcm.byteLength), 1);
  return tagged.buffer;
}
