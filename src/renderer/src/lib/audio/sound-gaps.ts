/** How films and calls from browsers begin; other formats have no gaps. */
const MATROSKA = [0x1a, 0x45, 0xdf, 0xa3];
/** No packet of sound lasts that long. */
const GAP_S = 0.15;

interface Gap {
  /** In seconds, as its player counts them. */
  start: number;
  length: number;
}

/** Where a recording has no sound, such as a call whose connection broke: players leave its time, decoders close it up. */
export async function findGaps(file: Blob): Promise<Gap[]> {
  const head = new Uint8Array(await file.slice(0, MATROSKA.length).arrayBuffer());
  if (MATROSKA.some((byte, at) => head[at] !== byte)) return [];
  const { BlobSource, EncodedPacketSink, Input, MATROSKA: matroska, WEBM } = await import('mediabunny');
  const track = await new Input({ source: new BlobSource(file), formats: [matroska, WEBM] }).getPrimaryAudioTrack();
  const gaps: Gap[] = [];
  if (!track) return gaps;
  let start = 0;
  for await (const { timestamp } of new EncodedPacketSink(track).packets(undefined, undefined, {
    metadataOnly: true,
  })) {
    if (timestamp - start > GAP_S) gaps.push({ start, length: timestamp - start });
    start = timestamp;
  }
  return gaps;
}

/** Which second of the decoded sound is heard at one of the player's. */
export const decodedAt = (second: number, gaps: readonly Gap[]): number =>
  gaps.reduce((at, { start, length }) => at - Math.min(Math.max(second - start, 0), length), second);
