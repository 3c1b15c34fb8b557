import { videoSource } from '#page/components/media/source.ts';
import type { PlayerSource } from '#page/components/media/studio-media-player.tsx';
import { ORIGINAL } from '#page/lib/dubbing/export-preferences.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as exportRoutes from '#shared/wire/routes/dub/exports.ts';
import type { DubSession } from '#page/lib/dubbing/session-fields.ts';
import { textHash } from '#page/lib/text-hash.ts';

/** Of "key:value;" in the order of the keys. */
export function fingerprintRevision(prints: Readonly<Record<string, string>> | undefined): string {
  if (!prints) return '';
  const entries = Object.entries(prints).toSorted(([one], [other]) => one.localeCompare(other));
  return textHash(entries.map(([line, print]) => `${line}:${print};`).join(''));
}

type Source = Pick<DubSession, 'jobId' | 'inputType' | 'fingerprintsByLang' | 'rendersByLang'>;

/** Each render has an address of its own, so that no player goes on with an old one. */
function revisionOf({ fingerprintsByLang, rendersByLang }: Source, language: string): string | undefined {
  const render = rendersByLang[language];
  const made = fingerprintsByLang[language];
  return fingerprintRevision(render ? { ...made, '': render } : made) || undefined;
}

/** The film with a dub, or the dub of a recording. */
export function dubbedPath(source: Source, language: string): string {
  const path = { id: source.jobId ?? '' };
  const track = { lang: language, v: revisionOf(source, language) };
  return source.inputType === 'audio'
    ? addressOf(exportRoutes.sound, { path, query: track })
    : addressOf(exportRoutes.preview, { path, query: { mix: 'surgical2', ...track } });
}

/** What the player plays for this track. */
export function trackSource(session: Source & Pick<DubSession, 'filename'>, track: string): PlayerSource {
  const path = { id: session.jobId ?? '' };
  const original = track === ORIGINAL;
  if (session.inputType === 'audio')
    return original ? apiAddress(exportRoutes.audio, { path }) : apiPath(dubbedPath(session, track));
  if (original) return videoSource(apiAddress(exportRoutes.media, { path }), session.filename, 'video/mp4');
  return { src: apiPath(dubbedPath(session, track)), type: 'video/mp4' };
}
