/** How the names of recordings and films end. Systems that don't know a format tell nothing else of its files. */
export const SOUND_ENDINGS = 'aac aif aiff amr flac m4a m4b mka mp3 oga ogg opus wav weba wma'.split(' ');
export const FILM_ENDINGS = '3gp avi flv m2ts m4v mkv mov mp4 mpeg mpg mts ogv ts webm wmv'.split(' ');

/** A name that is nothing but an ending has none. */
export const endsAs = (name: string, endings: readonly string[]): boolean =>
  endings.includes(/.\.(\w+)$/s.exec(name)?.[1]?.toLowerCase() ?? '');

/** For fields that take files of these endings. */
export const acceptEndings = (endings: readonly string[]): string => endings.map((ending) => `.${ending}`).join(',');
