/*
 * Declares how a page looks after the backend itself: what it runs on, its settings, its memory,
 * its log, its self-check and how its last run ended. Most of these routes read something; the
 * rest act at once and often answer with a bare object, so a page that shows the result asks
 * again. Whether anything is going on is the one question marked for guests.
 */
import { flag, number, optional, text } from '../fields.ts';
import type { BackendActivity } from '../health.ts';
import type { MemoryAfterFlush } from '../models.ts';
import { gives, route } from '../route.ts';
import type {
  BackendLog,
  DiagnosticBundle,
  LastRunReport,
  SelfCheckReport,
  SystemInfo,
  SystemNotes,
} from '../system-info.ts';

export const info = route('GET /system/info', {
  summary: 'The backend and its computer',
  gives: gives<SystemInfo>(),
});

/**
 * Key and value are both text, so a number is sent as "300", not as 300.
 */
export const setEnv = route('POST /system/set-env', {
  summary: 'Keep a setting that works like a variable of the environment',
  json: { key: text, value: text },
  gives: gives<{ shadowed: boolean }>(),
});

export const activity = route('GET /system/activity', {
  summary: 'Whether anything is going on',
  guests: true,
  gives: gives<BackendActivity>(),
});

export const announceShutdown = route('POST /system/shutdown-intent', {
  summary: 'Announces that the backend is about to be ended',
  gives: gives<object>(),
});

/**
 * The switch goes in the query although this is a POST; there is no body.
 */
export const flushMemory = route('POST /system/flush-memory', {
  summary: 'Free memory; the next take loads its model again',
  query: { unload_model: optional(flag) },
  gives: gives<MemoryAfterFlush>(),
});

/**
 * Takes the same optional network switch as the diagnostic bundle, but answers with the checks
 * themselves, while the bundle answers with the name and path of a file.
 */
export const diagnose = route('GET /system/diagnose', {
  summary: 'Whether the backend and its computer are well',
  query: { network: optional(flag) },
  gives: gives<SelfCheckReport>(),
});

export const writeBundle = route('POST /system/diagnostic-bundle', {
  summary: 'Write down all that helps others to help',
  query: { network: optional(flag) },
  gives: gives<DiagnosticBundle>(),
});

/**
 * The number of lines can be left out; each line in the answer keeps its own ending, so they are
 * joined without adding one.
 */
export const log = route('GET /system/logs', {
  summary: 'The last lines of the log',
  query: { tail: optional(number) },
  gives: gives<BackendLog>(),
});

export const clearLog = route('POST /system/logs/clear', {
  summary: 'Empty the log',
  gives: gives<object>(),
});

export const notes = route('GET /system/notifications', {
  summary: 'What the user should know',
  gives: gives<SystemNotes>(),
});

/**
 * The record may be missing or null when nothing broke down, and "acknowledged" tells whether the
 * user has already seen it.
 */
export const lastRun = route('GET /system/last-run-crash', {
  summary: 'How the last run ended, if it broke down',
  gives: gives<LastRunReport>(),
});

export const acknowledgeLastRun = route('POST /system/last-run-crash/ack', {
  summary: 'The user has seen how the last run ended',
  gives: gives<object>(),
});

/**
 * Takes and gives the same as acknowledgeLastRun, under another path; a change to one contract
 * concerns the other.
 */
export const acknowledgeCrash = route('POST /system/crash/ack', {
  summary: 'The user has seen how the last run ended',
  gives: gives<object>(),
});
