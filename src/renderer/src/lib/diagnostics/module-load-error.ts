import { ownerAwayStore } from '../owner-away.ts';

const MODULE_ERRORS = [
  'failed to fetch dynamically imported module',
  'error loading dynamically imported module',
  'importing a module script failed',
];

/** A part of the page could not be fetched, most often because an update has replaced it. */
export const isModuleLoadError = (message: string): boolean =>
  MODULE_ERRORS.some((phrase) => message.toLowerCase().includes(phrase));

/** The part would come from another computer, which doesn't answer. */
export const isOwnerAwayError = (message: string): boolean => ownerAwayStore.getState() && isModuleLoadError(message);
