/*
 * Declares small helpers for dubbing that stand on their own: reading a direction, fitting a line
 * into its time, describing media, finding changed lines and levelling speech. Each takes what it
 * needs in the request, and just the search for changed lines can refer to a saved dub.
 */
import * as v from 'valibot';
import { number, optional, text, textsByName, unread, upload } from '../fields.ts';
import type { SentLine } from '../dub-line.ts';
import { type LineChanges, speechManner } from '../dubbing.ts';
import { type Bytes, gives, route } from '../route.ts';
import type { FittedText, MediaDescription, ReadDirection } from '../tools.ts';

export const direction = route('POST /tools/direction', {
  summary: 'What a description of how to speak comes to',
  guests: true,
  json: { text },
  gives: gives<ReadDirection>(),
});

/**
 * The time is given in seconds: a line from 12.0 to 14.5 has a slot of 2.5.
 */
export const fit = route('POST /tools/rate-fit', {
  summary: 'Bring a translated line into its time',
  guests: true,
  json: { text, slot_seconds: number, target_lang: optional(text) },
  gives: gives<FittedText>(),
});

/**
 * Takes a path instead of the media and, unlike probeUpload, isn't marked for guests: a guest
 * sends the file itself, as a path on another device would mean nothing here.
 */
export const probe = route('POST /tools/probe', {
  summary: 'What a recording or film consists of',
  json: { path: text },
  gives: gives<MediaDescription>(),
});

export const probeUpload = route('POST /tools/probe-upload', {
  summary: 'What a recording or film that is sent consists of',
  guests: true,
  form: { media: upload },
  gives: gives<MediaDescription>(),
});

/**
 * The hashes are looked up by line, so the names must match those of the lines that are sent. The
 * manner of speaking is spread in because it, too, changes how a line sounds.
 */
export const changedLines = route('POST /tools/incremental', {
  summary: 'Which lines of a dub would be heard otherwise than before',
  guests: true,
  json: {
    segments: v.array(unread<SentLine>()),
    /** By the line: what it was made from when it was spoken last. */
    stored_hashes: textsByName,
    lang: text,
    /** The dub itself, which may have been spoken otherwise since: then that counts. */
    job_id: optional(text),
    ...speechManner,
  },
  gives: gives<LineChanges>(),
});

/**
 * The peak is in decibels below full scale, where 0 is the loudest: -1 stays just under it.
 */
export const level = route('POST /tools/normalize-speech', {
  summary: 'Even out the loudness of speech, up to a peak',
  guests: true,
  form: { audio: upload, target_dbfs: number },
  gives: gives<Bytes>(),
});
