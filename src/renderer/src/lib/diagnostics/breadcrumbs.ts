import { capture, capturePageview } from '../analytics.ts';
import { settingsNames, workspaceNames } from '../pages/addresses.ts';

/**
 * The last steps of the user, for a bug report that the user sees before it goes out. Only names from closed lists get
 * in: never a typed word, a file name, or an address. They live as long as the page. Those who read the reports know
 * these lists: workflows and the account aren't on them, and count as "other".
 */
const WORKSPACES: ReadonlySet<string> = new Set(['home', ...workspaceNames].filter((name) => name !== 'workflows'));
const SETTINGS_PAGES: ReadonlySet<string> = new Set(settingsNames.filter((name) => name !== 'account'));

const STEPS = [
  'generate:clone',
  'generate:design',
  'dub:prepare',
  'dub:transcribe',
  'dub:translate',
  'dub:generate',
  'transcribe:fast',
  'transcribe:accurate',
] as const;
const MOMENTS = ['start', 'complete', 'cancel', 'error'] as const;
export type ReportAction = 'dub:upload' | 'dub:ingest-url' | `${(typeof STEPS)[number]}:${(typeof MOMENTS)[number]}`;
const REPORT_ACTIONS: ReadonlySet<string> = new Set([
  'dub:upload',
  'dub:ingest-url',
  ...STEPS.flatMap((step) => MOMENTS.map((moment) => `${step}:${moment}`)),
]);

const MAX_CRUMBS = 20;
const MAX_CHARS = 60;
const BURST_MS = 2000;

const crumbs: { t: number; action: string }[] = [];

export function addBreadcrumb(action: string | null | undefined): void {
  if (!action) return;
  const name = action.slice(0, MAX_CHARS);
  const now = Date.now();
  const newest = crumbs.at(-1);
  if (newest?.action === name && now - newest.t < BURST_MS) newest.t = now;
  else crumbs.push({ t: now, action: name });
  if (crumbs.length > MAX_CRUMBS) crumbs.shift();
}

/** One line for each step, oldest first: "12:03:05 view:dub". */
export const formatBreadcrumbs = (): string =>
  crumbs.map(({ t, action }) => `${new Date(t).toLocaleTimeString('en-GB')} ${action}`).join('\n');

/** The fixed name of the page that an address fragment opens. */
export function routeBreadcrumb(hash: string): string {
  const path = hash.replace(/^#/, '').replace(/[?#].*$/s, '');
  const [workspace, page] = path.split('/').filter(Boolean);
  if (!workspace) return 'view:home';
  if (workspace === 'settings') return `view:settings/${page && SETTINGS_PAGES.has(page) ? page : 'other'}`;
  return `view:${WORKSPACES.has(workspace) ? workspace : 'other'}`;
}

export function recordRouteBreadcrumb(hash = location.hash): void {
  const action = routeBreadcrumb(hash);
  addBreadcrumb(action);
  capture('screen_viewed', { stage: action });
  capturePageview(action);
}

/** Notes the beginning or the end of a piece of work. A name outside the list could carry content: it leaves no trace. */
export function recordActionBreadcrumb(action: ReportAction): void {
  if (!REPORT_ACTIONS.has(action)) return;
  addBreadcrumb(action);
  capture('workflow_action', { stage: action });
}
