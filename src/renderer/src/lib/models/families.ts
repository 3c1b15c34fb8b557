import { AudioLines, BrainCircuit, Keyboard, Languages, Mic, Users, type LucideIcon } from 'lucide-react';

/** What models are for, in the order in which every list shows it. The labels are `engineSidebar.<family>`. */
export const modelFamilies = ['tts', 'asr', 'dictation', 'diarisation', 'translation', 'llm'] as const;
export type ModelFamily = (typeof modelFamilies)[number];

export const isModelFamily = (value: unknown): value is ModelFamily =>
  (modelFamilies as readonly unknown[]).includes(value);

export const familyIcons: Readonly<Record<ModelFamily, LucideIcon>> = {
  tts: AudioLines,
  asr: Mic,
  dictation: Keyboard,
  diarisation: Users,
  translation: Languages,
  llm: BrainCircuit,
};
