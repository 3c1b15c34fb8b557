import type { StepKind } from './workflow.ts';

/** What goes from step to step: "audio" was imported, "speech" was made on the way. */
export type Value = 'text' | 'audio' | 'speech';

/** What each kind makes of what it is given; what isn't listed doesn't fit. */
export const OUTPUTS: Partial<Record<StepKind, Partial<Record<Value, Value>>>> = {
  start: { text: 'text' },
  audio: { audio: 'audio' },
  speak: { text: 'speech' },
  convert: { audio: 'speech', speech: 'speech' },
  transcribe: { audio: 'text', speech: 'text' },
  translate: { text: 'text' },
  normalize: { speech: 'speech' },
  condition: { text: 'text' },
};

/** Kinds without a row take whatever comes. */
export function takes(kind: StepKind, from: StepKind): boolean {
  const [given] = Object.values(OUTPUTS[from] ?? {});
  const made = OUTPUTS[kind];
  return !given || !made || given in made;
}

/** Whether a step can stand in a line between two others. */
export const fitsBetween = (source: StepKind, kind: StepKind, target: StepKind) =>
  takes(kind, source) && takes(target, kind);
