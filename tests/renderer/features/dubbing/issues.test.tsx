/*
 * Checks which lines of a dub count as needing a look, and how the bar above them steps from one
 * to the next. The first part opens six lines with different faults and walks through them with
 * the buttons. After that, the test puts new lines straight into the session, one situation at a
 * time, and the bar's status has to follow. The page stays open throughout, so each count is also
 * a check that it reacts to the session.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { linesIn, openDub, typeLine } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

/** What is wrong with each line; nothing with the others. */
const FAULTS: Partial<DubSegment>[] = [
  {},
  { translate_errors: { es: 'No answer' } },
  { translate_errors: { fr: 'No answer' } },
  { qc_flagged: true },
  {},
  { fit_status: { status: 'overflows', overflow_s: 1 } },
];

test('from one line to check to the next, around both ends, for the language that shows', async () => {
  // The lines become l0 to l5. Of these l1, l3 and l5 count; the failed translation of l2 is into
  // French and doesn't matter while Spanish shows.
  const lines = linesOf('a', 'b', 'c', 'd', 'e', 'f').map((line, at) => ({ ...line, ...FAULTS[at] }));
  openDub(lines, { target: 'Spanish' });
  answerRequests({ 'GET /profiles': { body: [] } });
  await showStudio({ pages: { '/dub': DubPage } });
  const bar = page.getByRole('group', { name: tr('dubWorkspace.transcriptIssues') });
  const says = (text: string) => expect.element(bar.getByRole('status')).toHaveTextContent(text);
  const press = (name: 'nextIssue' | 'previousIssue') =>
    bar.getByRole('button', { name: tr(`dubWorkspace.${name}`) }).click();
  await says(tr('dubWorkspace.issueCount', { total: 3 }));
  // With no line chosen yet, going back starts at the last, 3. Going on from there wraps to 1, and
  // going back from 1 wraps to 3 again.
  for (const [way, current] of [
    ['previousIssue', 3],
    ['nextIssue', 1],
    ['nextIssue', 2],
    ['previousIssue', 1],
    ['previousIssue', 3],
  ] as const) {
    await press(way);
    await says(tr('dubWorkspace.issuePosition', { current, total: 3 }));
  }
  // Shortened, the line is no longer one of them; the way goes on from where it stands.
  typeLine('l5', 'g');
  await says(tr('dubWorkspace.issueCount', { total: 2 }));
  // The search goes back from l5, which no longer counts itself, and finds l3, the second of the
  // two left.
  await press('previousIssue');
  await says(tr('dubWorkspace.issuePosition', { current: 2, total: 2 }));

  // What a translation lacks is to be checked as soon as there is something of it.
  const [translated, missing] = linesOf('a', 'b');
  // The second line has no Spanish while the first does, so it counts. None of the lines above had
  // any translation, and there the lack of one didn't count.
  dubSession.setState({ segments: linesIn([{ ...translated!, translations: { es: 'a' } }, missing!]) });
  await says(tr('dubWorkspace.issueCount', { total: 1 }));

  // A line without text counts too.
  dubSession.setState({ segments: linesIn(linesOf('', 'b')) });
  await says(tr('dubWorkspace.issueCount', { total: 1 }));

  const [hurried] = linesOf('a');
  // Three seconds of speech squeezed into two, so one and a half times as fast: it counts, and
  // shows the same label as a tight plan.
  const fit_status = { status: 'hurried', natural_s: 3, spoken_s: 2 };
  dubSession.setState({ segments: linesIn([{ ...hurried!, fit_status }]) });
  await says(tr('dubWorkspace.issueCount', { total: 1 }));
  await expect.element(page.getByText(tr('segment.plan_tight'))).toBeVisible();

  // That it would hardly fit was only expected: as it is spoken now, it does.
  const plan = { status: 'tight', est_dur_s: 3.5, available_s: 2.7 };
  // An expected 3.5 seconds in a room of 2.7 counts for as long as there is no fit_status.
  dubSession.setState({ segments: linesIn(linesOf('a').map((line) => ({ ...line, plan }))) });
  await says(tr('dubWorkspace.issueCount', { total: 1 }));
  // The measured result outweighs the plan, which is still there and still says tight.
  dubSession.setState({ segments: linesIn([{ ...hurried!, plan, fit_status: { status: 'fits' } }]) });
  await says(tr('dubWorkspace.issueCount', { total: 0 }));
  await expect.element(page.getByText(tr('segment.plan_tight'))).not.toBeInTheDocument();

  dubSession.setState({ segments: linesIn(linesOf('a')) });
  await says(tr('dubWorkspace.issueCount', { total: 0 }));
  await expect.element(bar.getByRole('button').first()).toBeDisabled();
});
