/*
 * Describes what can be fetched of a dub: its source, a preview for the player, and the finished
 * film, sound, subtitles and single clips. Each route takes the id of the dub in its path, and
 * guests may call them all. The answers are bytes, except for `onsets` and `keepLines`. Fields
 * that several exports share are declared once below, so that they mean the same in each.
 */
import * as v from 'valibot';
import type { SentLine } from '../../dub-line.ts';
import type { DubOnsets } from '../../dubbing.ts';
import { flag, number, optional, text, unread } from '../../fields.ts';
import { type Bytes, gives, route } from '../../route.ts';

const lang = /* @__PURE__ */ optional(text);
/** Whether the film's own background stays, and how loud; 1 leaves it as it is. */
const background = { preserve_bg: /* @__PURE__ */ optional(flag), bed_level: /* @__PURE__ */ optional(number) };
/** The words of the film beneath those of the dub. */
const dual = /* @__PURE__ */ optional(flag);
/** Sets one making apart from the next, for players that keep what they have loaded. */
const revision = /* @__PURE__ */ optional(text);

export const media = route('GET /dub/media/{id}', {
  summary: 'The film or recording as it came',
  guests: true,
  gives: gives<Bytes>(),
});

export const audio = route('GET /dub/audio/{id}', {
  summary: 'The film or recording as it came',
  guests: true,
  gives: gives<Bytes>(),
});

export const poster = route('GET /dub/thumb/{id}', {
  summary: 'A picture of the film',
  guests: true,
  gives: gives<Bytes>(),
});

export const onsets = route('GET /dub/onsets/{id}', {
  summary: 'Where people begin to speak in a film, and how loud it is',
  guests: true,
  gives: gives<DubOnsets>(),
});

/**
 * The revision goes out under the name `v`: after v=1, v=2 makes another address, so a player
 * doesn't show the film it already holds.
 */
export const preview = route('GET /dub/preview-video/{id}', {
  summary: 'The dubbed film, for the player',
  guests: true,
  /** `mix`: how the dub is laid into the film, where a backend knows several ways. */
  query: { mix: optional(text), lang, v: revision },
  gives: gives<Bytes>(),
});

/**
 * Edits have to be sent here before an export is fetched, because the export routes carry no lines
 * themselves and would give subtitles without them.
 */
export const keepLines = route('POST /dub/sync-transcript/{id}', {
  summary: 'Keep the lines as they were edited, for the subtitles of exports',
  guests: true,
  json: { segments: v.array(unread<SentLine>()), language_code: optional(text) },
  gives: gives<object>(),
});

/**
 * There is no `lang` here, unlike in the exports of sound, because one film can hold several dubs;
 * the tracks are named instead. A `bed_level` of 0.5 with the background kept goes out as
 * preserve_bg=true&bed_level=0.5.
 */
export const film = route('GET /dub/download/{id}', {
  summary: 'The film with its dubs',
  guests: true,
  query: {
    include_tracks: optional(text),
    default_track: optional(text),
    ...background,
    burn_subs: optional(flag),
    dual,
    karaoke: optional(flag),
  },
  gives: gives<Bytes>(),
});

/**
 * Takes a revision as the preview does, so a sound that was made anew gets a new address.
 */
export const sound = route('GET /dub/download-audio/{id}', {
  summary: 'The dubbed sound',
  guests: true,
  query: { lang, ...background, v: revision },
  gives: gives<Bytes>(),
});

/**
 * `bitrate` is read as text, not as a number. There is no revision, so the address stays the same
 * after the dub is made again.
 */
export const mp3 = route('GET /dub/download-mp3/{id}', {
  summary: 'The dubbed sound as MP3',
  guests: true,
  query: { lang, ...background, bitrate: optional(text) },
  gives: gives<Bytes>(),
});

/**
 * The three subtitle formats take the same two fields, so a caller can change the format by
 * changing the route alone.
 */
export const srt = route('GET /dub/srt/{id}', {
  summary: 'The lines of a dub as an SRT file',
  guests: true,
  query: { lang, dual },
  gives: gives<Bytes>(),
});

export const vtt = route('GET /dub/vtt/{id}', {
  summary: 'The lines of a dub as a VTT file',
  guests: true,
  query: { lang, dual },
  gives: gives<Bytes>(),
});

export const ass = route('GET /dub/ass/{id}', {
  summary: 'The lines of a dub as an ASS file',
  guests: true,
  query: { lang, dual },
  gives: gives<Bytes>(),
});

/**
 * Only the language can be chosen: the background fields don't apply, as the film's own sound
 * comes apart from the speech.
 */
export const stems = route('GET /dub/export-stems/{id}', {
  summary: "The speech and the film's own sound as files of their own",
  guests: true,
  query: { lang },
  gives: gives<Bytes>(),
});

export const clips = route('GET /dub/export-segments/{id}', {
  summary: 'Each line of speech as a file of its own',
  guests: true,
  query: { lang },
  gives: gives<Bytes>(),
});
