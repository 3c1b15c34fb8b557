/*
 * Narrows an unknown value to one of the shared model families and gives each family its icon,
 * which the Record type demands for every family.
 */
import { AudioLines, BrainCircuit, Keyboard, Languages, Mic, Users, type LucideIcon } from 'lucide-react';
import { modelFamilies, type ModelFamily } from '#shared/wire/models.ts';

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
