import { storedStore } from '../storage/stored-store.ts';
import { saveAndTell } from './save-and-tell.ts';

export type SoundForm = 'wav' | 'mp3';

const formOf = (text: string | null): SoundForm => (text?.toLowerCase().endsWith('mp3') ? 'mp3' : 'wav');

/** In which form a sound was saved last. */
const lastForm = storedStore('ondrelle.sound-form', formOf, String);

/** Saves a sound that there is as WAV and as MP3: what the person makes of the suggested name's ending decides. */
export async function saveSound(
  urls: Readonly<Record<SoundForm, string>>,
  wavName: string,
  form = lastForm.getState(),
): Promise<void> {
  const name = form === 'wav' ? wavName : `${wavName.replace(/\.wav$/i, '')}.mp3`;
  const ending = form === 'wav' ? 'mp3' : 'wav';
  const saved = await saveAndTell(urls[form], name, { ending, url: urls[ending] });
  if (saved) lastForm.save(formOf(saved));
}
