import * as v from 'valibot';
import { readKept, soundEntries } from '#shared/utils/stored.ts';
import { storedStore } from '../storage/stored-store.ts';

const readFavorites = (raw: string | null): readonly string[] => [...new Set(readKept(soundEntries(v.string()), raw))];

/** The gallery's voices with a star: ready-made ones by their ids, shared ones by their community keys. */
export const favorites = storedStore('ondrelle.gallery.favorites.v1', readFavorites);

export const useFavorites = favorites.use;

export function toggleFavorite(entry: string): void {
  const present = favorites.getState();
  favorites.save(present.includes(entry) ? present.filter((one) => one !== entry) : [...present, entry]);
}
