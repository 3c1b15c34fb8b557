/** Why an engine can't run, in the backend's own words: the page knows these sentences and says them in its language. */
export const platformReason =
  "This engine doesn't run on this computer's platform. Its guide lists the platforms it supports.";
export const noMpsReason =
  "This engine needs Apple's GPU (MPS), and this installation's PyTorch can't use it. Updating macOS or reinstalling Ondrelle usually restores it.";

/** Older backends call the place by another name. */
export const modelsPlaces = ['Model Catalogue', 'Settings → Models'] as const;
export type ModelsPlace = (typeof modelsPlaces)[number];

export const notInstalledReason = (place: ModelsPlace) =>
  `This engine's package isn't installed yet. Install it from ${place}.`;
export const licenseReason = (place: ModelsPlace) =>
  `License not accepted yet. Review and accept it in ${place} to enable this engine.`;
export const needsConfigReason = (place: ModelsPlace) =>
  `This engine needs to be configured before it can run. Open ${place} to finish setting it up.`;
export const fileMissingReason = (place: ModelsPlace) =>
  `A file this engine needs is missing or unreadable. Reinstall it from ${place}.`;
/** It is known, and nothing here runs it. */
export const notInVersionReason = "This version of Ondrelle can't run this engine.";
