import { getBridge } from '../bridge.ts';
import { saveNativeData } from '../files/save.ts';

/** Saves what the installer and this computer have told, where the person wants it. */
export async function saveSetupLog(): Promise<void> {
  const text = await getBridge()!.backend.getSetupDiagnostics();
  await saveNativeData({ data: new TextEncoder().encode(text).buffer, suggestedName: 'ondrelle-setup.log' });
}
