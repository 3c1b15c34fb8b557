import { expect, test, vi } from 'vitest';
import { loadPeaks } from '#page/lib/audio/peaks.ts';

const { signal } = new AbortController();

/** Silence with one loud stretch in the middle of its length, on the second of two channels. */
function recording(bits: 16 | 24 | 32, { float = false, samples = 40_000 } = {}) {
  const step = bits / 8;
  const file = new DataView(new ArrayBuffer(44 + 2 * samples * step));
  const text = (at: number, value: string) => new Uint8Array(file.buffer, at).set(new TextEncoder().encode(value));
  text(0, 'RIFF');
  text(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, float ? 3 : 1, true);
  file.setUint16(22, 2, true);
  file.setUint32(24, 8000, true);
  file.setUint16(34, bits, true);
  text(36, 'data');
  // The length is left open, as by a recorder that writes as it goes.
  for (let frame = samples / 2; frame < samples / 2 + 100; frame++) {
    const at = 44 + (2 * frame + 1) * step;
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
  const loud = [...wave.peaks.keys()].filter((place) => wave.peaks[place]! > 0.01);
  expect([loud[0], loud.at(-1)]).toEqual([2000, 2009]);
  expect(wave.peaks[2000]).toBeCloseTo(0.5);
  expect(decode).not.toHaveBeenCalled();
  URL.revokeObjectURL(url);
  expect(await loadPeaks(url, signal)).toBe(wave);
});
