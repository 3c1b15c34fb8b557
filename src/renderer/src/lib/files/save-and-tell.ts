import type { SaveAudioRequest } from '#bridge/table.ts';
import { saveExport } from './save.ts';
import { tellSaved, tellSaveFailure } from './tell-saved.ts';

/**
 * Saves a file of the backend where somebody wants it, and says in a notice what became of it. Gives the name that the
 * file got, if it was saved.
 */
export async function saveAndTell(
  url: string,
  name: string,
  otherForm?: SaveAudioRequest['otherForm'],
): Promise<string | undefined> {
  try {
    const result = await saveExport(url, name, otherForm);
    tellSaved(result);
    if (!result) return name;
    return result.canceled ? undefined : result.path;
  } catch (error) {
    tellSaveFailure(error);
    return undefined;
  }
}
