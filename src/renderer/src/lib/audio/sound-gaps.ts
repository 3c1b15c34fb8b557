/** How films and calls from browsers begin; other formats have no gaps. */
const MATROSKA = [0x1a, 0x45, 0xdf, 0xa3];
/** Two packets may be a little apart. */
const GAP_S = 0.15;

interface Gap {
  /** In seconds, as its player counts them. */
  start: number;
  length: number;
}

const median = (numbers: readonly number[]): number =>
  numbers.toSorted((one, other) => one - other)[Math.floor(numbers.length / 2)] ?? 0;

/** Where a recording has no sound, such as a call whose connection broke: players leave its time, decoders close it up. */
export async function findGaps(file: Blob): Promise<Gap[]> {
  const head = new Uint8Array(await file.slice(0, MATROSKA.length).arrayBuffer());
  if (MATROSKA.some((byte, at) => head[at] !== byte)) return [];
  const { BlobSource, EncodedPacketSink, Input, MATROSKA: matroska, WEBM } = await import('mediabunny');
  const track = await new Input({ source: new BlobSource(file), formats: [matroska, WEBM] }).getPrimaryAudioTrack();
  if (!track) return [];
  const packets = new EncodedPacketSink(track).packets(undefined, undefined, { metadataOnly: true });
  const starts: number[] = [];
  for await (const { timestamp } of packets) starts.push(timestamp);
  // Each format has its own, up to half a second. The file only says when a packet begins.
  const usual = median(starts.slice(1).map((start, at) => start - starts[at]!));
  return starts
    .map((next, at) => {
      const start = at > 0 ? starts[at - 1]! + usual : 0;
      return { start, length: next - start };
    })
    .filter(({ length }) => length > GAP_S);
}

/** Which second of the decoded sound is heard at one of the player's. */
export const decodedAt = (second: number, gaps: readonly Gap[]): number =>
  gaps.reduce((at, { start, length }) => at - Math.min(Math.max(second - start, 0), length), second);
