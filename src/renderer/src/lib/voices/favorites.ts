import { storedStore } from '../storage/stored-store.ts';

function readFavorites(raw: string | null): readonly string[] {
  try {
    const stored: unknown = JSON.parse(raw ?? '[]');
    return Array.isArray(stored) ? [...new Set(stored.filter((entry) => typeof entry === 'string'))] : [];
  } catch {
    return [];
  }
}

/** The gallery's voices with a star: ready-made ones by their ids, shared ones by their community keys. */
const favorites = storedStore('ondrelle.gallery.favorites.v1', readFavorites);

export const useFavorites = favorites.use;

export function toggleFavorite(entry: string): void {
  const present = favorites.getState();
  favorites.save(present.includes(entry) ? present.filter((one) => one !== entry) : [...present, entry]);
}
