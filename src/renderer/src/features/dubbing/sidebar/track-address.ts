import { videoSource } from '#page/components/media/source.ts';
import type { PlayerSource } from '#page/components/media/studio-media-player.tsx';
import { apiPath } from '#page/lib/api/urls.ts';
import type { DubSession } from '#page/lib/dubbing/dub-session.ts';
import { textHash } from '#page/lib/text-hash.ts';
import { ORIGINAL } from '../view/dub-view.ts';

/** Of "key:value;" in the order of the keys. */
export function fingerprintRevision(prints: Readonly<Record<string, string>> | undefined): string {
  if (!prints) return '';
  const entries = Object.entries(prints).toSorted(([one], [other]) => one.localeCompare(other));
  return textHash(entries.map(([line, print]) => `${line}:${print};`).join(''));
}

type Source = Pick<DubSession, 'jobId' | 'inputType' | 'fingerprintsByLang' | 'rendersByLang'>;

/** Each render has an address of its own, so that no player goes on with an old one. */
function withRevision(path: string, { fingerprintsByLang, rendersByLang }: Source, language: string): string {
  const render = rendersByLang[language];
  const made = fingerprintsByLang[language];
  const revision = fingerprintRevision(render ? { ...made, '': render } : made);
  return revision ? `${path}&v=${revision}` : path;
}

/** The film with a dub, or the dub of a recording. */
export function dubbedPath(source: Source, language: string): string {
  const job = encodeURIComponent(source.jobId ?? '');
  const lang = encodeURIComponent(language);
  const path =
    source.inputType === 'audio'
      ? `/dub/download-audio/${job}?lang=${lang}`
      : `/dub/preview-video/${job}?mix=surgical2&lang=${lang}`;
  return withRevision(path, source, language);
}

/** What the player plays for this track. */
export function trackSource(session: Source & Pick<DubSession, 'filename'>, track: string): PlayerSource {
  const job = encodeURIComponent(session.jobId ?? '');
  const original = track === ORIGINAL;
  if (session.inputType === 'audio') return apiPath(original ? `/dub/audio/${job}` : dubbedPath(session, track));
  if (original) return videoSource(apiPath(`/dub/media/${job}`), session.filename, 'video/mp4');
  return { src: apiPath(dubbedPath(session, track)), type: 'video/mp4' };
}
