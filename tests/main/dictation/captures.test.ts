/*
 * Drives the dictation sessions through a desktop bridge, a recorder and a window that are all
 * faked. A press or a tray start makes the recorder get a start event; it accepts the session,
 * hands over numbered pieces of text for the bridge to type, and finishes. Tests compare the order
 * of these steps, because several dictations can be open at once while only the newest is being
 * spoken. Timers are faked so that the 15 s limit passes at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Captures } from '#main/dictation/captures.ts';
import type { DesktopCommand } from '#main/desktop-bridge/client.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Dictations whose desktop bridge answers at once, and all that can be seen of them from outside. */
function begin({ outcome = 'inserted' as unknown } = {}) {
  // Bridge requests, window calls and recorder events share one list, so their order relative to
  // each other can be checked. Lines with an arrow are events to the recorder.
  const seen: string[] = [];
  // A start from the tray asks the bridge for its session number and gets 100, while a key press
  // brings its own. Methods not listed here resolve to undefined.
  const answers: Record<string, unknown> = { begin: 100, deliver: outcome };
  const captures = new Captures({
    request: <Result>({ method, session: id, text }: DesktopCommand) => {
      seen.push(
        [method, id, text]
          .filter((part) => part !== undefined)
          .map(String)
          .join(' '),
      );
      return Promise.resolve(answers[method] as Result);
    },
    show: () => seen.push('show'),
    hide: () => seen.push('hide'),
    onChange: () => {},
    onFailure: () => {},
  });
  const disconnect = captures.listen((event) =>
    seen.push(`→ ${event.action} ${event.action === 'refuse' ? event.error : event.session}`),
  );
  const key = (mode: 'toggle' | 'hold', id: number, pressed = true) =>
    captures.shortcut({ pressed, session: id }, mode);
  // Taking the lines also empties the list, so the next look shows only what happened since.
  return { captures, seen, key, disconnect, takeSeen: () => seen.splice(0) };
}

test('a second press ends what the first began, and letting go of the key ends what holding it began', async () => {
  const toggled = begin();
  await toggled.key('toggle', 5);
  // Letting go means nothing in toggle mode. The next press, 6, stops session 5 and is itself
  // rejected, as it opens no dictation of its own.
  await toggled.key('toggle', 5, false);
  await toggled.key('toggle', 6);
  expect(toggled.seen).toEqual(['show', '→ start 5', '→ stop 5', 'reject 6']);

  const held = begin();
  await held.key('hold', 5);
  // Session 4 is not the one being held, so its release is ignored. A press of 6 in between is
  // rejected and leaves 5 running until its own release.
  await held.key('hold', 4, false);
  await held.key('hold', 6);
  await held.key('hold', 5, false);
  expect(held.seen).toEqual(['show', '→ start 5', 'reject 6', '→ stop 5']);
});

test.each(['transcribing', 'done', 'error'] as const)(
  'once nobody speaks any more (%s), the next press begins, and the words of the one before still arrive',
  async (phase) => {
    const { captures, key, takeSeen } = begin();
    await key('hold', 5);
    await captures.accept(5);
    // Session 5 has not finished yet, but from this phase on it no longer counts as capturing, so
    // session 6 can open beside it.
    captures.phase(5, phase);
    // The tray's entry, or the key itself: what has ended stays free for the next press.
    captures.stop();
    expect([captures.canStart(), captures.capturing]).toEqual([true, false]);
    await key('hold', 6);
    expect(captures.capturing).toBe(true);
    await captures.accept(6);
    expect(takeSeen().slice(-3)).toEqual(['show', '→ start 6', 'activate 6']);
    expect(await captures.deliver(5, 0, 'One.')).toBe('inserted');
    await captures.finish(5);
    await key('hold', 6, false);
    expect(await captures.deliver(6, 0, 'Two.')).toBe('inserted');
    await captures.finish(6);
    // The window stays after finish 5 because 6 is still open. It is hidden only when the last
    // dictation finishes.
    expect(takeSeen()).toEqual(['deliver 5 One.', 'finish 5', '→ stop 6', 'deliver 6 Two.', 'finish 6', 'hide']);
  },
);

test('who closes the window ends the newest dictation alone, and a lost recorder ends them all', async () => {
  const { captures, key, disconnect, takeSeen } = begin();
  // Both keys are let go but neither session is finished, so 5 and 6 both still wait for their
  // words.
  for (const id of [5, 6]) {
    await key('hold', id);
    await captures.accept(id);
    await key('hold', id, false);
  }
  takeSeen();
  await captures.cancelFor(6);
  expect(takeSeen()).toEqual(['hide', '→ cancel 6', 'finish 6', 'reject 6']);
  expect(await captures.deliver(5, 0, 'One.')).toBe('inserted');
  await key('hold', 7);
  // Without a recorder no further words can come, so every open session is dropped, 5 included.
  // Its next piece is therefore stale, although nobody cancelled 5 by its number.
  disconnect();
  await expect(captures.deliver(5, 1, 'Two.')).rejects.toThrow('Stale capture session');
});

test('the end of the application waits for the words of every dictation, and lets nobody begin another', async () => {
  const { captures, key, takeSeen } = begin();
  for (const id of [5, 6]) {
    await key('toggle', id);
    await captures.accept(id);
    // Only 5 is stopped by a second press. 6 is still being spoken when the end comes, which is
    // why it alone gets the end event.
    if (id === 5) await key('toggle', 5);
  }
  takeSeen();
  const ended = vi.fn();
  // Not awaited here, because this promise settles only after both sessions have finished below.
  const end = captures.end().then(ended);
  await key('toggle', 7);
  expect(takeSeen()).toEqual(['→ end 6', 'reject 7']);
  for (const id of [5, 6]) {
    // The second pass is the telling one: 5 has finished by then, and the end must still wait for
    // 6.
    expect(ended).not.toHaveBeenCalled();
    expect(await captures.deliver(id, 0, 'One.')).toBe('inserted');
    await captures.finish(id);
  }
  await end;
});

test('pieces are typed once, in order, and only for the dictation that goes on', async () => {
  const { captures, key, takeSeen } = begin({ outcome: 'copied' });
  await key('toggle', 5);
  await expect(captures.deliver(5, 0, 'a')).rejects.toThrow('Recorder has not accepted capture');
  await captures.accept(5);
  takeSeen();
  // A refused piece doesn't use up a place: number 0 is still accepted below, after 1 came too
  // early and an oversized 0 was turned down.
  await expect(captures.deliver(5, 1, 'b')).rejects.toThrow('Duplicate or out-of-order transcript');
  // This letter takes two bytes in UTF-8, so 131,073 of them make 262,146 bytes.
  await expect(captures.deliver(5, 0, 'é'.repeat(131_073))).rejects.toThrow('Invalid transcript');
  await expect(captures.deliver(4, 0, 'a')).rejects.toThrow('Stale capture session');
  // Both pieces are handed over at once, yet the second reaches the bridge only after the first
  // has been typed and copied.
  expect(await Promise.all([captures.deliver(5, 0, 'One.'), captures.deliver(5, 1, ' Two.')])).toEqual([
    'copied',
    'copied',
  ]);
  await expect(captures.deliver(5, 1, ' Two.')).rejects.toThrow('Duplicate or out-of-order transcript');
  await captures.finish(5);
  // Each copy replaces the one before on the clipboard, so the second carries the whole text so
  // far, "One. Two.", and not just the new piece. The double space in the third line comes from
  // the piece's own leading space.
  expect(takeSeen()).toEqual([
    'deliver 5 One.',
    'copy 5 One.',
    'deliver 5  Two.',
    'copy 5 One. Two.',
    'finish 5',
    'hide',
  ]);
});

test('a lost desktop bridge ends no dictation: its words are copied, and the next key let go ends it', async () => {
  // The rejected promise makes every deliver request fail, while copy still gets an answer.
  const { captures, key, takeSeen } = begin({ outcome: Promise.reject(new Error('Native output helper exited')) });
  await key('hold', 5);
  await captures.accept(5);
  takeSeen();
  const delivered = captures.deliver(5, 0, 'One.');
  captures.bridgeLost();
  expect(await delivered).toBe('copied');
  expect(captures.capturing).toBe(true);
  // Number 90 belongs to no known session. After the bridge was lost any release ends the held
  // dictation, since the matching one may never arrive; with the bridge alive such a release is
  // ignored.
  await key('hold', 90, false);
  expect(takeSeen()).toEqual(['deliver 5 One.', 'copy 5 One.', '→ stop 5']);
});

test('a start from the tray that is stopped at once, or overtaken, leaves nothing open', async () => {
  const { captures, takeSeen } = begin();
  const start = captures.start('tray');
  // Called while the bridge still owes the session number. The stop is remembered and carried out
  // right after session 100 has started.
  captures.stop();
  await start;
  expect(takeSeen()).toEqual(['begin', 'show', '→ start 100', '→ stop 100']);
  await captures.cancel();
  takeSeen();
  const late = captures.start('tray');
  // Here the number arrives after the cancel, so 100 is handed back with reject and neither window
  // nor recorder hears of it.
  await captures.cancel();
  await late;
  expect(takeSeen()).toEqual(['begin', 'hide', 'reject 100']);
});

test('without a recorder that listens, a dictation ends after 15 s', async () => {
  const { seen, key, captures } = begin();
  await key('toggle', 5);
  // Nobody accepts session 5, so the limit runs out. One millisecond earlier it still counts as
  // capturing.
  await vi.advanceTimersByTimeAsync(14_999);
  expect(captures.capturing).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(seen.slice(2)).toEqual(['hide', '→ cancel 5', 'finish 5', 'reject 5']);
});

test('after a piece that got lost, nothing is typed that would not fit any more', async () => {
  // An answer that is neither inserted nor copied leaves it unknown whether the words arrived. The
  // first piece is rejected, and the second never reaches the bridge, because it would follow a
  // gap.
  const { captures, key, seen } = begin({ outcome: 'unheard of' });
  await key('toggle', 5);
  await captures.accept(5);
  const words = await Promise.allSettled([captures.deliver(5, 0, 'One.'), captures.deliver(5, 1, ' Two.')]);
  expect(words.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(seen.filter((line) => line.startsWith('deliver'))).toEqual(['deliver 5 One.']);
});

test('whoever cannot dictate is told why in the recorder, also when it opens only then, and can try again', async () => {
  const told = vi.fn();
  const [show, hide, onFailure] = [vi.fn(), vi.fn(), vi.fn()];
  // Only the first request fails; later ones answer with session 100.
  const answer = vi.fn().mockRejectedValueOnce(new Error('No display')).mockResolvedValue(100);
  const captures = new Captures({ request: answer, show, hide, onChange: () => {}, onFailure });
  await captures.start('tray');
  expect(onFailure).toHaveBeenCalledWith(new Error('No display'));
  // The first show has to come after the last hide, or the window with the reason would be gone
  // again at once.
  expect(show.mock.invocationCallOrder[0]).toBeGreaterThan(hide.mock.invocationCallOrder.at(-1)!);
  captures.listen(told);
  // Nobody listened when the start failed, so the refusal was kept and is handed over as soon as a
  // recorder connects.
  expect(told.mock.calls).toEqual([[{ action: 'refuse', error: 'No display' }]]);
  await captures.start('tray');
  expect(told).toHaveBeenLastCalledWith({ action: 'start', session: 100 });
  // The same error is reported twice for one session but passed on once.
  for (const _ of [1, 2]) captures.phase(100, 'error', 'microphone');
  expect(onFailure.mock.calls.slice(1)).toEqual([[{ dictation: 'failed', issue: 'microphone' }]]);

  // The recorder's window hangs, or has come up empty.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(onFailure).toHaveBeenLastCalledWith({ dictation: 'failed', issue: 'recorder' });
  expect(captures.canStart()).toBe(true);
  show.mockClear();
  answer.mockRejectedValueOnce(new Error('Closed'));
  const late = captures.start('tray');
  await captures.cancel();
  // After a cancel the failure goes back to the caller alone. The first failed start above
  // resolved and opened the window instead.
  await expect(late).rejects.toThrow('Closed');
  expect(show).not.toHaveBeenCalled();
});
