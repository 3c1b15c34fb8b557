/*
 * Checks how dictated words get into another program, without any speech: the tests themselves
 * supply the text. Two of them go through the whole application, where a press shows up as a
 * 'start' event noted in the recorder's window, its session is accepted, and texts are then
 * delivered by sequence number. The others talk to the desktop bridge alone, where timing matters
 * more. A later press has a greater session number, so helpers take the last number seen and wait
 * for one above it. A delivery answers 'inserted' or 'copied', and the text in the other program
 * is checked against that.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DesktopBridgeClient, type DictationDelivery, type ShortcutEvent } from '#main/desktop-bridge/client.ts';
import type { KnownFailure } from '#shared/utils/known-failure.ts';
import type { CaptureEvent } from '#shared/wire/desktop.ts';
import { startApp, until, type App } from '#tests/support/app.ts';
import { KEYS, recorderOf } from '#tests/support/dictation.ts';
import { startDisplay } from '#tests/support/display.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';
import { processesWith } from '#tests/support/processes.ts';
import { Display } from '#x11/display.ts';

declare global {
  interface Window {
    /** What the recorder has been told, noted by these tests. */
    told?: CaptureEvent[];
  }
}

// The bridge tests set DISPLAY for this very process; left in place, it would point the next test
// to a display that is not its own.
afterEach(() => void vi.unstubAllEnvs());

/**
 * Quotes and brackets, accented Greek, right-to-left Arabic and Chinese with a line end. The
 * blanks at the ends belong to the texts, since the final check compares them joined.
 */
const SCRIPTS = ['Dear "Ann" (and Bob), ', 'καλημέρα κόσμε, ', 'مرحبا بالعالم ', '你好，世界。\n'];

/** Stored for the page to read when it starts: one that has read them before would turn the key off again. */
async function turnOn(page: Page, mode: 'hold' | 'toggle') {
  const stored = await page.evaluate(async (chosen) => {
    const body = JSON.stringify({ enabled: true, mode: chosen });
    const headers = { 'content-type': 'application/json' };
    return (await fetch('/api/dictation/prefs', { method: 'POST', headers, body })).ok;
  }, mode);
  // A refused request fails here, and not later as a wait for a key that never becomes active.
  expect(stored).toBe(true);
  await page.reload();
  await until('the dictation key', () =>
    page.evaluate(async () => (await window.ondrelle.capture.getShortcut()).active),
  );
}

async function startAtDesktop() {
  const display = await startDisplay();
  const app = await startApp({ env: { DISPLAY: display, ONDRELLE_HEADLESS: undefined } });
  const page = await app.page();
  // The script runs only in pages loaded after it was added. It therefore comes before `turnOn`,
  // which reloads the page.
  await page.context().addInitScript(() => {
    const listen = () =>
      window.ondrelle.capture.onEvent((event) => {
        if (event.action !== 'refuse') (window.told ??= []).push(event);
      });
    // The state changes twice during loading, to 'interactive' and to 'complete'. Without `once` a
    // second listener would note every event double.
    document.addEventListener('readystatechange', listen, { once: true });
  });
  await turnOn(page, 'hold');
  return { app, page, display, other: await openOtherProgram(display) };
}

/** The recorder of the dictation that has just begun, and its number. What is said there is up to the test. */
async function begun(page: Page, after = 0) {
  const recorder = await until('the recorder', () => recorderOf(page));
  // The list keeps the events of earlier dictations too. Without the lower bound, a second
  // dictation would find the 'start' of the first one again.
  const session = await until('the dictation', () =>
    recorder.evaluate((last) => window.told?.find((it) => it.action === 'start' && it.session > last)?.session, after),
  );
  await recorder.evaluate((id) => window.ondrelle.capture.accept(id), session);
  const say = (sequence: number, text: string) =>
    recorder.evaluate((args) => window.ondrelle.capture.deliver(...args), [session, sequence, text] as const);
  return { recorder, session, say };
}

/**
 * The bridge has the host's process number as its last argument, which tells it apart from the
 * other processes below the same root. The result is undefined while none runs.
 */
const nativeProgram = ({ folders, host }: App) =>
  processesWith(folders.root).find(({ command }) => command.endsWith(`desktop-bridge.js ${host.pid}`))?.pid;

test('words of any script stand where the key was held, with keyboard and clipboard as they were', async () => {
  const { app, page, other } = await startAtDesktop();
  const early = await until('a recorder before the first press', () => recorderOf(page));
  await early.locator('main').waitFor({ state: 'attached' });
  // Refused, as every way out of this page; it must still hear of the press.
  await early.evaluate(() => location.reload());
  await other.copy('copied before');
  await other.press(...KEYS);
  const { recorder, session, say } = await begun(page);
  expect(await other.focused()).toBe('Letter');

  // With Ctrl still down, its letters would be commands.
  const first = say(0, SCRIPTS[0]!);
  // The first delivery is under way when the keys come up, and its answer is looked at only
  // afterwards, so that the two overlap.
  await other.letGo(...KEYS);
  expect(await first).toBe('inserted');
  for (const [at, text] of SCRIPTS.entries()) if (at > 0) expect(await say(at, text)).toBe('inserted');

  const place = () => recorder.evaluate(() => [screenX, screenY] as const);
  const [x, y] = await place();
  // The pointer grabs the window at (200, 20) inside it and lets go at (150, -60), which is 50 to
  // the left and 80 up. The window must have moved by just as much.
  await other.drag([x + 200, y + 20], [x + 150, y - 60]);
  await expect.poll(place).toEqual([x - 50, y - 80]);
  await recorder.evaluate((id) => window.ondrelle.capture.finish(id), session);

  await expect.poll(() => other.clipboard()).toBe('copied before');
  // On X11 the copied content lives in the program that offers it. Asking again after the
  // application has ended shows that the old content does not depend on it.
  app.host.kill();
  await app.ended;
  expect(await other.clipboard()).toBe('copied before');
  expect(await other.focused()).toBe('Letter');
  expect(await other.written()).toBe(SCRIPTS.join(''));
});

test('a killed desktop bridge and taken keys are told, no word is lost, and the next try works', async () => {
  const { app, page, other, display } = await startAtDesktop();
  await other.press(...KEYS);
  const interrupted = await begun(page);
  const waiting = interrupted.say(0, 'Nothing');
  // Looked for in the page: it is soon over.
  const lost = page.evaluate(async () => {
    for (;;) {
      const state = await window.ondrelle.capture.getShortcut();
      if (!state.active) return state;
    }
  });
  process.kill(nativeProgram(app)!, 'SIGKILL');
  const state = () => page.evaluate(() => window.ondrelle.capture.getShortcut());
  // The words may have been on their way to it, or there already.
  expect((await lost).error).toMatch(/Native output helper exited|EPIPE/);
  // The key becomes active again without anybody setting it: a new bridge has taken the place of
  // the killed one.
  await expect.poll(state).toEqual({ accelerator: 'CmdOrCtrl+Shift+Space', active: true });
  expect(await waiting).toBe('copied');
  expect(await interrupted.say(1, ' is lost.')).toBe('copied');
  // The clipboard gathers the texts of the session: 'Nothing' and ' is lost.' stand there as one,
  // and the second has not pushed out the first.
  expect(await other.clipboard()).toBe('Nothing is lost.');
  // The held key repeats itself, which is no press to the new program.
  await sleep(1000);
  expect(await interrupted.recorder.evaluate(() => window.told?.map(({ action }) => action))).toEqual(['start']);
  await other.letGo(...KEYS);
  await interrupted.recorder.evaluate((id) => window.ondrelle.capture.finish(id), interrupted.session);

  await other.press(...KEYS);
  const next = await begun(page, interrupted.session);
  await other.letGo(...KEYS);
  expect(await next.say(0, 'It works again.')).toBe('inserted');
  expect(await other.written()).toBe('It works again.');

  // The rival is started from this process and has to reach the same display as the application,
  // or the two could not compete for a key.
  vi.stubEnv('DISPLAY', display);
  const rival = new DesktopBridgeClient({ command: [process.execPath, 'dist/main/desktop-bridge.js'] });
  await rival.request({ method: 'set_shortcut', accelerator: 'Ctrl+F9' });
  const take = () => page.evaluate(() => window.ondrelle.capture.setShortcut('Ctrl+F9'));
  await expect(take()).rejects.toThrow('Another program uses Ctrl+F9');
  // An error that leaves the page keeps little more than its message, so `known` is picked out
  // inside the page and returned as a plain value.
  const refusal = () => window.ondrelle.capture.setShortcut('Ctrl+F9').catch(({ known }: KnownFailure) => known);
  expect(await page.evaluate(refusal)).toEqual({ kind: 'shortcut_taken', shortcut: 'Ctrl+F9' });
  // A refused change leaves the former key in force.
  expect(await state()).toEqual({ accelerator: 'CmdOrCtrl+Shift+Space', active: true });
  rival.close();
  // The rival's hold on the key ends only when its process has let go, so the first tries may
  // still be refused.
  await expect.poll(() => take().catch(() => null)).toMatchObject({ accelerator: 'Ctrl+F9', active: true });
});

/** The desktop bridge alone, with the key that it watches. */
async function startDesktopBridge() {
  const display = await startDisplay();
  const other = await openOtherProgram(display);
  vi.stubEnv('DISPLAY', display);
  const heard: ShortcutEvent[] = [];
  const deliveries: DictationDelivery[] = [];
  const bridge = new DesktopBridgeClient({
    command: [process.execPath, 'dist/main/desktop-bridge.js'],
    onShortcut: (event) => void heard.push(event),
    onDelivery: (delivery) => void deliveries.push(delivery),
  });
  // Registered at once, so the bridge is closed even when the test fails halfway.
  onTestFinished(() => bridge.close());
  await bridge.request({ method: 'set_shortcut', accelerator: 'CmdOrCtrl+Shift+Space' });
  const pressed = (after = 0) => until('the press', () => heard.find((it) => it.pressed && it.session > after));
  // A key that is down again before anybody has seen it up counts as held on.
  const released = (of: number) => until('the release', () => heard.find((it) => !it.pressed && it.session === of));
  return { display, other, heard, deliveries, bridge, pressed, released };
}

test('a key held on and on is never left stuck, and a busy program gets the words once', async () => {
  const { display, other, heard, deliveries, bridge, pressed } = await startDesktopBridge();
  await other.press(...KEYS);
  const { session } = await pressed();
  const say = (text: string) => bridge.request({ method: 'deliver', session, text });
  const told = () => heard.filter((event) => event.session === session).map((event) => event.pressed);
  expect(await say('Typed while held. ')).toBe('inserted');

  other.halt();
  const second = say('Pasted\n');
  // The other program handles nothing during this time while the keys stay down. A release told
  // now would be a false one.
  await sleep(2500);
  expect(told()).toEqual([true]);
  await other.letGo(...KEYS);
  other.goOn();
  expect(await second).toBe('inserted');
  await expect.poll(told).toEqual([true, false]);
  const keyboard = await Display.connect(display);
  onTestFinished(() => keyboard.close());
  // The reply has one bit for each key: keycode 37 held down would make byte 4 equal to 32. An
  // empty list after the filter means that no key is down.
  expect([...(await keyboard.ask<Buffer>('QueryKeymap'))].filter(Boolean)).toEqual([]);

  // So busy that nobody waits for it any longer: it must not come for all the words later.
  other.halt();
  expect(await say('Too late\n')).toBe('copied');
  const delivery = { session, window: expect.stringMatching(/./), way: 'Ctrl+V' };
  // The text said with the keys held was typed, the next one was pasted, and the last was given up
  // with a reason. Each of the three is told once and in order.
  expect(deliveries).toEqual([{ ...delivery, way: 'typed' }, delivery, { ...delivery, reason: 'it pasted nothing' }]);
  await bridge.request({ method: 'copy', session, text: 'All the words' });
  other.goOn();
  // Some programs now ask for whatever lies on the clipboard.
  await sleep(1000);
  expect(await other.clipboard()).toBe('All the words');
  // 'Too late' was answered with 'copied', so it must not turn up here even after the program has
  // gone on.
  expect(await other.written()).toBe('Typed while held. Pasted\n');
});

test('a key pressed again just as the words come never makes commands of them', async () => {
  const { display, other, bridge, pressed, released } = await startDesktopBridge();
  const hand = await Display.connect(display);
  onTestFinished(() => hand.close());
  const input = await hand.extension('xtest');
  // Lets the faked keys through even while another client has grabbed the whole display.
  input.GrabControl(true);
  // Type 2 presses and type 3 releases, as in the core events of X11. The keycodes are sent in the
  // order given, which is why the releases are listed in reverse.
  const move = (type: number, ...keycodes: number[]) => {
    for (const keycode of keycodes) input.FakeInput(type, keycode, 0, 0, 0, 0);
  };
  const [control, shift, space] = [37, 50, 65];
  const outcomes = [];
  let last = 0;
  // The second press follows the delivery by 1 to 6 ms, to meet it at different points of its
  // work.
  for (const delay of [1, 2, 3, 4, 5, 6]) {
    move(2, control, shift, space);
    const { session } = await pressed(last);
    last = session;
    move(3, space, shift, control);
    await released(last);
    const text = `Typed (${delay}) whole.`;
    const said = bridge.request({ method: 'deliver', session, text });
    await sleep(delay);
    move(2, control, shift, space);
    last = (await pressed(last)).session;
    await sleep(200);
    move(3, space, shift, control);
    // The release is awaited together with the answer, so the next round starts with the keys told
    // as up.
    const [outcome] = await Promise.all([said, released(last)]);
    if (outcome === 'inserted') expect(await other.written()).toBe(text);
    outcomes.push(outcome);
  }
  // One that hits the very moment of typing is told.
  expect(outcomes).toContain('inserted');
});

test('a dictation goes on from the words of the one before, unless the person has done something since', async () => {
  const { other, bridge, pressed } = await startDesktopBridge();
  let last = 0;
  const dictate = async (text: string) => {
    await other.press(...KEYS);
    last = (await pressed(last)).session;
    await other.letGo(...KEYS);
    expect(await bridge.request({ method: 'deliver', session: last, text })).toBe('inserted');
  };
  await dictate('One.');
  await dictate('Two.');
  await other.press('Tab');
  await other.letGo('Tab');
  await dictate('Three.');
  // The texts contain no blanks of their own. The one between 'One.' and 'Two.' was added because
  // the second dictation went on from the first; after the Tab key nothing is added before
  // 'Three.'.
  expect(await other.written()).toBe('One. Two.\tThree.');
});
