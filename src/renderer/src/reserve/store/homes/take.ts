/*
 * Reads and changes the clone settings for the store, with the duration taken from `lengthFor` for
 * the current text. A write patches the settings first and sets the length second, as the length
 * belongs to a text.
 */
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { lengthFor, setLengthFor } from '#page/lib/takes/take-length.ts';
import { fromNames, underNames, type Home } from './home.ts';

/** The language isn't among them: here the open story or audiobook has it. */
const NAMES = {
  text: 'text',
  refText: 'refText',
  instruct: 'instruct',
  duration: 'duration',
  steps: 'steps',
  cfg: 'cfg',
  speed: 'speed',
  tShift: 'tShift',
  posTemp: 'posTemp',
  classTemp: 'classTemp',
  layerPenalty: 'layerPenalty',
  denoise: 'denoise',
  postprocess: 'postprocess',
} as const;

function read() {
  const settings = cloneSettingsStore.getState();
  return underNames({ ...settings, duration: lengthFor(settings, settings.text) }, NAMES);
}

/** The settings of the next take. */
export const take: Home<ReturnType<typeof read>> = {
  read,
  write: (patch) => {
    patchCloneSettings(fromNames(patch, NAMES));
    // The text is read after the patch: `{ text: 'B', duration: 5 }` sets 5 for 'B', not for the
    // text before.
    if (patch.duration !== undefined) setLengthFor(cloneSettingsStore.getState().text, patch.duration);
  },
  follow: (tell) => void cloneSettingsStore.subscribe(tell),
};
