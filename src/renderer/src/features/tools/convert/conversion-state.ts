import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { waitingSounds } from '#page/lib/recording/waiting-sounds.ts';
import type { ConversionResult } from '#shared/wire/takes.ts';

/** What it was made of stands with it: by now another recording or voice may be chosen. */
export type Converted = ConversionResult & { fileName: string; voiceName: string };

export interface ConversionState {
  /** The recording or film. */
  file: File | null;
  /** The saved voice that it gets. */
  voice: string;
  search: string;
  match: boolean;
  keepDelivery: boolean;
  language: string;
  result: Converted | null;
}

/** Recorded here, for whoever hasn't heard them in another voice yet. */
export const waitingSources = waitingSounds('waiting-source');

/** Whoever comes back to the tool finds it as it was. A restart forgets all but what was recorded. */
export const conversionStore = createStore<ConversionState>(() => ({
  file: null,
  voice: '',
  search: '',
  match: true,
  keepDelivery: false,
  language: 'Auto',
  result: null,
}));

export const useConversion = (): ConversionState => useStore(conversionStore);

export function setConversion<Name extends keyof ConversionState>(name: Name, value: ConversionState[Name]): void {
  conversionStore.setState({ [name]: value });
}
