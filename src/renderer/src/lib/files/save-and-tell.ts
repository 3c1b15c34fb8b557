import { saveExport } from './save.ts';
import { tellSaved, tellSaveFailure } from './tell-saved.ts';

/** Saves a file of the backend where somebody wants it, and says in a notice what became of it. */
export async function saveAndTell(url: string, name: string): Promise<void> {
  try {
    tellSaved(await saveExport(url, name));
  } catch (error) {
    tellSaveFailure(error);
  }
}
