import { phrase } from './phrase.ts';

/** Why an engine can't run, in the backend's own words: the page knows these sentences and says them in its language. */
export const platformReason = phrase(
  "This engine doesn't run on this computer's platform. Its guide lists the platforms it supports.",
);
export const noMpsReason =
  "This engine needs Apple's GPU (MPS), and this installation's PyTorch can't use it. Updating macOS or reinstalling Ondrelle usually restores it.";

/** Older backends call the place by another name. */
export const modelsPlaces = ['Model Catalogue', 'Settings → Models'] as const;
export type ModelsPlace = (typeof modelsPlaces)[number];

const at = (place: ModelsPlace, reason: string) => reason.replace(modelsPlaces[1], place);

export const notInstalledReason = (place: ModelsPlace) =>
  at(place, phrase("This engine's package isn't installed yet. Install it from Settings → Models."));
export const licenseReason = (place: ModelsPlace) =>
  at(place, phrase('License not accepted yet. Review and accept it in Settings → Models to enable this engine.'));
export const needsConfigReason = (place: ModelsPlace) =>
  at(
    place,
    phrase('This engine needs to be configured before it can run. Open Settings → Models to finish setting it up.'),
  );
export const fileMissingReason = (place: ModelsPlace) =>
  at(place, phrase('A file this engine needs is missing or unreadable. Reinstall it from Settings → Models.'));
/** It is known, and nothing here runs it. */
export const notInVersionReason = phrase("This version of Ondrelle can't run this engine.");
