/*
 * Gives the names and icons under which the panel shows what can be synced. The choices are a
 * fixed, ordered list that the setup form and the choices list both walk through. The two lookups
 * translate names that come from the backend, and give undefined for those they don't know, which
 * leaves it to the caller to skip the entry or show the raw name.
 */
import {
  AudioLines,
  FileText,
  Folder,
  Keyboard,
  Languages,
  Mic,
  SlidersHorizontal,
  Star,
  type LucideIcon,
} from 'lucide-react';
import type { PlainKey } from '#page/i18n/index.ts';
import type { SyncChoice } from '#shared/wire/cloud-sync.ts';

interface Shown {
  name: PlainKey;
  icon: LucideIcon;
}

/** What a person chooses from, in this order. */
export const CHOICES: readonly (Shown & { choice: SyncChoice })[] = [
  { choice: 'settings', name: 'cloudsync.settings', icon: SlidersHorizontal },
  { choice: 'shortcuts', name: 'cloudsync.shortcuts', icon: Keyboard },
  { choice: 'favorites', name: 'cloudsync.favorites', icon: Star },
];

/** What the cloud will take later: shown once it lists them. */
const LATER: Readonly<Record<string, Shown>> = {
  voices: { name: 'cloudsync.voices', icon: AudioLines },
  takes: { name: 'cloudsync.takes', icon: Mic },
  pronunciation: { name: 'pronunciation.title', icon: Folder },
  'dub-projects': { name: 'cloudsync.dub_projects', icon: Languages },
  transcriptions: { name: 'cloudsync.dictation_history', icon: FileText },
};

/**
 * The own-property check matters because `collection` is any string: `LATER['constructor']` would
 * otherwise find what every object inherits, and not a `Shown`.
 */
export const laterThing = (collection: string): Shown | undefined =>
  Object.hasOwn(LATER, collection) ? LATER[collection] : undefined;

/** How the settings call what is kept under these names. */
const SETTINGS: Readonly<Record<string, PlainKey>> = {
  'ondrelle.theme.v2': 'preferences.theme',
  'ondrelle.appearance': 'preferences.appearance',
  'ondrelle.locale': 'settings.language',
  'ondrelle.review-mode.v1': 'settings.review_mode',
  'ondrelle.dictation-settings.v1': 'dictation.aec_row_title',
  'ondrelle.shortcut.dictation': 'capture.active_shortcut',
  'ondrelle.gallery.favorites.v1': 'cloudsync.favorites',
};

/**
 * Guards against inherited names in the same way. For undefined, the conflict note falls back to
 * the key itself.
 */
export const settingName = (key: string): PlainKey | undefined =>
  Object.hasOwn(SETTINGS, key) ? SETTINGS[key] : undefined;
