/** Samples that are summed up once, so that a long recording is drawn without reading all of it again. */
const BLOCK = 256;

function loudest(values: Float32Array, from: number, to: number): number {
  let peak = 0;
  for (let place = Math.max(0, from); place < Math.min(to, values.length); place++)
    peak = Math.max(peak, Math.abs(values[place]!));
  return peak;
}

/** Tells how loud a sound gets between two moments, from 0 to 1 of its own loudest. */
export function measureLoudness(sound: AudioBuffer): (from: number, to: number) => number {
  const samples = sound.getChannelData(0);
  const blocks = Float32Array.from({ length: Math.ceil(samples.length / BLOCK) }, (_, block) =>
    loudest(samples, block * BLOCK, (block + 1) * BLOCK),
  );
  const full = loudest(blocks, 0, blocks.length) || 1;
  return (from, to) => {
    const [first, last] = [from * sound.sampleRate, to * sound.sampleRate];
    const peak =
      last - first > 2 * BLOCK
        ? loudest(blocks, Math.floor(first / BLOCK), Math.ceil(last / BLOCK))
        : loudest(samples, Math.floor(first), Math.ceil(last));
    return peak / full;
  };
}
