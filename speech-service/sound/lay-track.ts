import { SoundFile } from './sound-file.ts';
import { writeSamples } from './wav.ts';
import { writeWavPieces } from './wav-pieces.ts';

export interface LaidClip {
  path: string;
  /** When it begins in the track, in seconds. */
  at: number;
  gain: number;
  seconds: number;
}

export interface TrackPlan {
  clips: readonly LaidClip[];
  seconds: number;
  /** Of every clip. */
  sampleRate: number;
  to: string;
}

const PIECE_S = 60;

/** Lays clips out over the length of a film. Where two speak at once, both are heard. */
export const layTrack = ({ clips, seconds, sampleRate, to }: TrackPlan) =>
  writeWavPieces(to, { sampleRate }, async (add) => {
    for (let at = 0; at < seconds; at += PIECE_S) {
      const end = Math.min(seconds, at + PIECE_S);
      const first = Math.round(at * sampleRate);
      const piece = new Float32Array(Math.round(end * sampleRate) - first);
      for (const clip of clips.filter((one) => one.at < end && one.at + one.seconds > at)) {
        const samples = (await SoundFile.open(clip.path, (sound) => sound.read())) ?? [];
        const start = Math.round(clip.at * sampleRate) - first;
        for (let i = Math.max(0, -start); i < Math.min(samples.length, piece.length - start); i++)
          piece[start + i]! += samples[i]! * clip.gain;
      }
      await add(writeSamples(piece, 16));
    }
  });
