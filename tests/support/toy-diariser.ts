import { join } from 'node:path';
import { PYANNOTE } from '#shared/utils/models-and-engines.ts';
import { findModel } from '#speech/models/catalogue.ts';
import { onnxModel, port, step, tensor } from './onnx.ts';
import { writeFiles } from './toy-listeners.ts';

/** So a real model cuts its ten seconds into moments. */
const MOMENT = { size: 991, shift: 270 };
/** Nobody, one of three people, or two of them at once. */
const CLASSES = 7;

/** Tells two people apart: one who hums deep tones, and one who hums high ones. */
export const writeToyDiariser = (
  folder: string,
  files = { segmentation: 'segmentation.onnx', embedding: 'embedding.onnx' },
) =>
  writeFiles(folder, {
    [files.segmentation]: onnxModel({
      steps: [
        step('Conv', 'x difference', 'change', { pads: [0, 1] }),
        step('Concat', 'x change', 'both', { axis: 1 }),
        step('Abs', 'both', 'strengths'),
        step('AveragePool', 'strengths', 'moments', { kernel_shape: [MOMENT.size], strides: [MOMENT.shift] }),
        step('Conv', 'moments weights bias', 'classes'),
        step('Transpose', 'classes', 'y', { perm: [0, 2, 1] }),
      ],
      constants: [
        tensor('difference', 'float', [1, 1, 2], [-1, 1]),
        // The higher a tone is, the more it changes against its loudness.
        tensor('weights', 'float', [CLASSES, 2, 1], [0, 0, 1.45, -1, 0.55, 1, ...Array<number>(8).fill(0)]),
        tensor('bias', 'float', [CLASSES], [0.02, 0, 0, -1, -1, -1, -1]),
      ],
      inputs: [port('x', 'float', ['N', 1, 'T'])],
      outputs: [port('y', 'float', ['N', 'F', CLASSES])],
      facts: {
        num_speakers: 3,
        powerset_max_classes: 2,
        num_classes: CLASSES,
        sample_rate: 16_000,
        window_size: 160_000,
        receptive_field_size: MOMENT.size,
        receptive_field_shift: MOMENT.shift,
      },
    }),
    // A voice is where it is loudest.
    [files.embedding]: onnxModel({
      steps: [
        step('ReduceMean', 'feats', 'mean', { axes: [1], keepdims: 0 }),
        step('Softmax', 'mean', 'embedding', { axis: 1 }),
      ],
      inputs: [port('feats', 'float', ['N', 'T', 80])],
      outputs: [port('embedding', 'float', ['N', 80])],
      facts: {
        framework: '3d-speaker',
        language: 'Chinese',
        url: 'toy',
        comment: 'toy',
        sample_rate: 16_000,
        output_dim: 80,
        normalize_samples: 1,
        feature_normalize_type: '',
      },
    }),
  });

/** Puts it where the service looks for it, and tells the folder. */
export async function layToyDiariser(dataDir: string): Promise<string> {
  const { segmentation, embedding } = findModel(PYANNOTE)!.diariser!.files;
  const folder = join(dataDir, 'models', PYANNOTE);
  await writeToyDiariser(folder, { segmentation: segmentation!, embedding: embedding! });
  return folder;
}
