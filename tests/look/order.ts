const env = (name: string) => process.env[`ONDRELLE_LOOK_${name}`]!;

/** Where the application to look at is built. */
export const built = env('FOLDER');
/** The folder that pictures go to. */
export const pictures = env('PICTURES');
export const studioCount = Number(env('STUDIOS'));

export function isWanted(place: string): boolean {
  const wanted = env('PAGES').split(' ').filter(Boolean);
  return wanted.length === 0 || wanted.some((start) => place.startsWith(start));
}
