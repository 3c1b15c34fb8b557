/*
 * Builds recordings in memory and checks the waves that loadPeaks draws from them. WAV files of
 * each sample format must be read without the browser's decoder, and kept once read. A WebM call
 * is made by encoding a tone once and writing its packets again with other timestamps, which
 * leaves a hole that the wave and findGaps have to treat properly.
 */
import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  EncodedAudioPacketSource,
  type EncodedPacket,
  Output,
  WebMOutputFormat,
} from 'mediabunny';
import { expect, test, vi } from 'vitest';
import { loadPeaks } from '#page/lib/audio/peaks.ts';
import { findGaps } from '#page/lib/audio/sound-gaps.ts';

const { signal } = new AbortController();

/** Silence with one loud stretch in the middle of its length, on the second of two channels. */
function recording(bits: 16 | 24 | 32, { float = false, samples = 40_000 } = {}) {
  const step = bits / 8;
  // 44 bytes of header, then two channels of samples.
  const file = new DataView(new ArrayBuffer(44 + 2 * samples * step));
  const text = (at: number, value: string) => new Uint8Array(file.buffer, at).set(new TextEncoder().encode(value));
  text(0, 'RIFF');
  text(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  // In a WAV header 3 stands for floating point and 1 for whole numbers.
  file.setUint16(20, float ? 3 : 1, true);
  file.setUint16(22, 2, true);
  // At 8000 frames a second the default 40,000 frames last 5 seconds.
  file.setUint32(24, 8000, true);
  file.setUint16(34, bits, true);
  text(36, 'data');
  // The length is left open, as by a recorder that writes as it goes.
  for (let frame = samples / 2; frame < samples / 2 + 100; frame++) {
    // Frames interleave the two channels, and the 1 picks the second. A reader that looked at the
    // first channel alone would find silence.
    const at = 44 + (2 * frame + 1) * step;
    // Each format gets half of full scale, so one expected peak of 0.5 fits them all. For 24 bits
    // the 16-bit write starts one byte in and fills the two upper bytes, -(2 ** 14) of 2 ** 15
    // being -0.5 again.
    if (float) file.setFloat32(at, -0.5, true);
    else if (bits === 32) file.setInt32(at, -(2 ** 30), true);
    else file.setInt16(at + step - 2, -(2 ** 14), true);
  }
  return URL.createObjectURL(new Blob([file]));
}

test.each([
  ['16-bit', recording(16)],
  ['24-bit', recording(24)],
  ['32-bit', recording(32)],
  ['float', recording(32, { float: true })],
])('the wave of a %s recording is read where it is loud, and only once', async (_format, url) => {
  const decode = vi.spyOn(OfflineAudioContext.prototype, 'decodeAudioData');
  const wave = await loadPeaks(url, signal);
  expect(wave.duration).toBe(5);
  expect(wave.peaks).toHaveLength(4000);
  // 40,000 frames in 4000 places make 10 frames a place. The loud frames 20,000 to 20,099
  // therefore fill places 2000 to 2009.
  const loud = [...wave.peaks.keys()].filter((place) => wave.peaks[place]! > 0.01);
  expect([loud[0], loud.at(-1)]).toEqual([2000, 2009]);
  expect(wave.peaks[2000]).toBeCloseTo(0.5);
  expect(decode).not.toHaveBeenCalled();
  URL.revokeObjectURL(url);
  // The address is revoked by now, so the same wave can only come from what was kept.
  expect(await loadPeaks(url, signal)).toBe(wave);
});

test('the wave of a call has the gaps that its player leaves', async () => {
  const webm = () => new Output({ format: new WebMOutputFormat(), target: new BufferTarget() });
  const packets: [EncodedPacket, EncodedAudioChunkMetadata | undefined][] = [];
  const encoder = new AudioSampleSource({
    codec: 'opus',
    bitrate: 64_000,
    onEncodedPacket: (packet, meta) => void packets.push([packet, meta]),
  });
  // This file is thrown away; writing it is what drives the encoder and fills the packets.
  const whole = webm();
  whole.addAudioTrack(encoder);
  await whole.start();
  // 96,000 samples at 48,000 a second give 2 seconds of tone.
  const data = Float32Array.from({ length: 96_000 }, (_, at) => Math.sin(at / 20) / 2);
  await encoder.add(new AudioSample({ data, format: 'f32', numberOfChannels: 1, sampleRate: 48_000, timestamp: 0 }));
  await whole.finalize();

  const retimed = async (timeOf: (timestamp: number) => number) => {
    const [call, source] = [webm(), new EncodedAudioPacketSource('opus')];
    call.addAudioTrack(source);
    await call.start();
    // The metadata goes along because the track needs the decoder's configuration that comes with
    // it.
    for (const [packet, meta] of packets) await source.add(packet.clone({ timestamp: timeOf(packet.timestamp) }), meta);
    await call.finalize();
    return new Blob([call.target.buffer!]);
  };
  // Packets from 1 second on move back by 2, so sound lies at 0 to 1 and 3 to 4, with silence
  // between.
  const call = await retimed((timestamp) => (timestamp < 1 ? timestamp : timestamp + 2));
  const wave = await loadPeaks(URL.createObjectURL(call), signal);
  expect(wave.duration).toBeCloseTo(4, 1);
  // With 4000 places over 4 seconds these lie at 0.5, 2 and 3.5 seconds, the middle one in the
  // gap.
  expect([500, 2000, 3500].map((place) => wave.peaks[place]! > 0.1)).toEqual([true, false, true]);
  // Packets of other formats last longer.
  expect(await findGaps(await retimed((timestamp) => timestamp * 20))).toEqual([]);
});
