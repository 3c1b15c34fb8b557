import createDetector from '@echogarden/fvad-wasm';
import { LINE_RATE } from '../sound/rates.ts';

/** 30 milliseconds. */
export const FRAME = (LINE_RATE * 30) / 1000;
/** The second strictest of four ways to tell speech from noise. */
const STRICTNESS = 2;

let loading: ReturnType<typeof createDetector> | undefined;

/** Tells of each frame on a line, as it comes, whether somebody speaks in it. `close` gives its memory back. */
export async function detectVoice() {
  const module = await (loading ??= createDetector());
  const detector = module._fvad_new();
  const frame = module._malloc(FRAME * 2);
  module._fvad_set_mode(detector, STRICTNESS);
  module._fvad_set_sample_rate(detector, LINE_RATE);
  return {
    isVoiced(samples: Int16Array): boolean {
      module.HEAP16.set(samples, frame / 2);
      return module._fvad_process(detector, frame, FRAME) === 1;
    },
    close() {
      module._free(frame);
      module._fvad_free(detector);
    },
  };
}
