import { settleCueSources, type CueLine } from '#page/lib/dubbing/cue-sources.ts';
import { changed, fieldSetters, type Change, type SetState } from './slice.ts';

export interface DubSegment extends CueLine {
  id: string;
  text: string;
  text_original?: string;
  /** The line's words in each language that it had so far. */
  translations?: Record<string, string>;
  merge_parts?: unknown[];
  [field: string]: unknown;
}

const plain = {
  dubJobId: null as string | null,
  dubStep: 'idle',
  dubInputType: 'video',
  dubTaskId: null as string | null,
  dubPrepStage: null as string | null,
  dubPrepProgress: {
    percent: null as number | null,
    speedBps: null as number | null,
    etaS: null as number | null,
    stageStartedAt: null as number | null,
  },
  dubProgress: { current: 0, total: 0, text: '' },
  dubCurrentSegId: null as string | null,
  dubError: '',
  dubFailure: null as Record<string, unknown> | null,
  isTranslating: false,
  dubTranscript: '',
  dubFilename: '',
  dubDuration: 0,
  dubTracks: [] as unknown[],
  dubLang: 'Auto',
  dubLangCode: 'en',
  dubSourceLangCode: 'auto',
  dubNumSpeakers: null as number | null,
  dubDialect: '',
  multiLangMode: false,
  multiLangs: [] as string[],
  dubInstruct: '',
  preserveBg: true,
  defaultTrack: '',
  exportTracks: { original: true } as Record<string, boolean>,
  previewSegIds: [] as string[],
  speakerClones: {} as Record<string, unknown>,
};
const initial = {
  ...plain,
  dubSegments: [] as DubSegment[],
  dubGenNonce: 0,
  segmentEffectPresets: {} as Record<string, string>,
  availableEffectPresets: [] as unknown[],
};

/** Puts a line's words aside under the old language and takes up those of the new one, where it has some. */
function inLanguage(line: DubSegment, from: string, to: string): DubSegment {
  const translations = { ...line.translations };
  if (from && line.text.trim() && line.text !== line.text_original) translations[from] = line.text;
  const known = translations[to];
  if (!known?.trim()) return { ...line, translations };
  const { merge_parts: _ofOldWords, ...rest } = line;
  return { ...(rest as DubSegment), translations, text: known };
}

/** One run of the dubbing pipeline; it is never saved. */
export const createDubSlice = (set: SetState<typeof initial>) => ({
  ...initial,
  ...fieldSetters(plain, set),
  setDubSegments: (change: Change<DubSegment[]>) =>
    set(({ dubSegments }) => ({ dubSegments: settleCueSources(changed(change, dubSegments)) })),
  bumpDubGenNonce: () => set({ dubGenNonce: Date.now() }),
  switchDubLangCode: (code: string) =>
    set(({ dubLangCode, dubSegments, dubDialect }) => {
      if (!code || code === dubLangCode) return {};
      const base = `${code.toLowerCase().split('-')[0]}-`;
      return {
        dubLangCode: code,
        dubDialect: dubDialect.toLowerCase().startsWith(base) ? dubDialect : '',
        dubSegments: settleCueSources(dubSegments.map((line) => inLanguage(line, dubLangCode, code))),
      };
    }),
  setSegmentEffectPreset: (segId: string, presetId: string) =>
    set(({ segmentEffectPresets }) => ({ segmentEffectPresets: { ...segmentEffectPresets, [segId]: presetId } })),
  setAvailableEffectPresets: (availableEffectPresets: unknown[]) => set({ availableEffectPresets }),
  resetDubState: () => set(initial),
});
