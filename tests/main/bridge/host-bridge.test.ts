/*
 * Opens the bridge on a fake shell that keeps the answers by channel, then calls them directly
 * with made-up callers. With no service registered, NOT_AVAILABLE is the sign that a caller was
 * let through, while an "Untrusted" message means it was turned away first. Tests that register a
 * service look at the other half: which arguments are refused, and what is left of the accepted
 * ones when they arrive.
 */
import { expect, test, vi } from 'vitest';
import { bridgeMembers, type OndrelleBridge } from '#bridge/table.ts';
import { NOT_AVAILABLE, openBridge } from '#main/bridge/host-bridge.ts';
import type { Caller, Shell, ShellWindow } from '#shell/port.ts';

type Answer = (caller: Caller, ...args: unknown[]) => unknown;

/**
 * The three windows look alike and differ only as objects, so a check has to compare identity to
 * tell them apart.
 */
const mainWindow = { page: {} } as ShellWindow;
const otherWindow = { page: {} } as ShellWindow;
const recorder = { page: {} } as ShellWindow;
/**
 * Builds a caller that is acceptable in every respect unless a field of the frame is overridden,
 * so a refusal can be put down to that one field.
 */
const from = (window: ShellWindow, frame: Partial<Caller['frame']> = {}): Caller => ({
  window,
  page: window.page,
  frame: { id: '1', main: true, url: 'app://ondrelle/index.html', ...frame },
});

/**
 * Passing null means that there is no main window; the default would step in only for undefined.
 */
function host(main: ShellWindow | null = mainWindow) {
  const channels = new Map<string, Answer>();
  // Serves both handle and on, so requests and messages end up in one map and are called the same
  // way. Disconnecting does nothing here, so a channel still answers after its service has been
  // taken away.
  const connect = (channel: string, answer: Answer) => {
    channels.set(channel, answer);
    return () => {};
  };
  // The cast hides that only the bridge part exists; anything else the bridge read from the shell
  // would be undefined.
  const shell = { bridge: { handle: connect, on: connect } } as unknown as Shell;
  return {
    bridge: openBridge({ shell, recorderWindow: () => recorder, mainWindow: () => main }),
    // An unknown name gives undefined, and calling that throws a TypeError whose text matches none
    // of the expected messages, so a misspelt channel fails the test.
    call: (name: string) => channels.get(name)!,
  };
}

/**
 * Each caller is the good one with a single thing wrong. The last has the right window and address
 * but the page object of another window.
 */
const strangers: [string, Caller][] = [
  ['a frame inside the page', from(mainWindow, { main: false })],
  ['a page that has left the application', from(mainWindow, { url: 'https://example.com/index.html' })],
  ['another host of the scheme', from(mainWindow, { url: 'app://other/index.html' })],
  ['an address with a user name', from(mainWindow, { url: 'app://me@ondrelle/index.html' })],
  ['an address with a port', from(mainWindow, { url: 'app://ondrelle:1/index.html' })],
  ['a page of the backend', from(mainWindow, { url: 'app://ondrelle/api/docs' })],
  ['no address at all', from(mainWindow, { url: '' })],
  ['a page that only claims the window', { ...from(mainWindow), page: otherWindow.page }],
];

test.each(strangers)('%s reaches no handler of any member', (_, caller) => {
  const { bridge, call } = host();
  const restart = vi.fn();
  const close = vi.fn();
  // Two real services are present, so the refusals cannot come from a lack of handlers.
  bridge.register({ backend: { restart }, window: { close } });
  for (const { member } of bridgeMembers) {
    // The other kinds are skipped, as the test calls only requests and messages.
    if (member.kind !== 'request' && member.kind !== 'message') continue;
    // The refusal has to be thrown at once; a rejected promise would not satisfy this.
    expect(() => call(member.channel)(caller)).toThrow(/^Untrusted /);
  }
  expect(restart).not.toHaveBeenCalled();
  expect(close).not.toHaveBeenCalled();
});

test.each([
  ['backend:useRemote', 'Untrusted main-frame request'],
  ['backend:setupRuntime', 'Untrusted runtime setup request'],
  ['files:authorizeMediaTool', 'Untrusted main-frame request'],
  ['terminal:addToPath', 'Untrusted main-frame request'],
  ['capture:setShortcut', 'Untrusted shortcut settings'],
  ['capture:labels', 'Untrusted tray labels'],
  ['watch:pick', 'Untrusted watch request'],
  ['browser:open', 'Untrusted browser request'],
  ['repair:start', 'Untrusted repair-agent request'],
  ['updates:install', 'Untrusted update request'],
])('%s is for the main window alone', (channel, message) => {
  expect(() => host().call(channel)(from(otherWindow))).toThrow(message);
  // Without a main window even the caller that would normally pass is refused.
  expect(() => host(null).call(channel)(from(mainWindow))).toThrow(message);
  // No arguments are sent, yet the missing service is what gets reported.
  expect(() => host().call(channel)(from(mainWindow))).toThrow(NOT_AVAILABLE);
});

test('only the recorder drives a dictation', () => {
  for (const name of ['ready', 'accept', 'deliver', 'phase', 'finish', 'cancel', 'stop']) {
    // A fresh host for each name keeps one call from affecting the next.
    const call = host().call(`capture:${name}`);
    expect(() => call(from(mainWindow))).toThrow('Untrusted recorder');
    expect(() => call(from(recorder))).toThrow(NOT_AVAILABLE);
  }
});

test('every window of the application may ask for what all of them need', () => {
  // No main window exists here, and the call below still succeeds from another window.
  const { bridge, call } = host(null);
  const off = bridge.register({ backend: { websocketUrl: (_, path) => `wss://x${path}` } });
  expect(call('backend:websocketUrl')(from(otherWindow), '/ws/tts')).toBe('wss://x/ws/tts');
  off();
  // Taking the service away brings back the answer for an absent one, although the channel itself
  // stays connected.
  expect(() => call('backend:websocketUrl')(from(otherWindow))).toThrow(NOT_AVAILABLE);
});

/**
 * These three are well-formed, so a row that spreads one of them breaks just the field it
 * replaces.
 */
const take = { url: '/api/x', suggestedName: 'a.wav' };
const segment = { id: '1', sourceText: 'Hi', start: 0, end: 1 };
const translation = { agent: 'pi', purpose: 'fit', targetLanguage: 'German', segments: [segment] };
test.each<[channel: string, args: unknown[], message: string]>([
  ['backend:useRemote', [{ url: 'http://x' }], 'Invalid remote backend request'],
  ['backend:websocketUrl', ['/ws/events/'], 'Unsupported backend WebSocket path'],
  ['files:saveAudio', [null], 'Invalid save request'],
  ['files:saveAudio', [{ ...take, url: '' }], 'Invalid audio url'],
  ['files:saveAudio', [{ ...take, method: 'PUT' }], 'Invalid download method'],
  ['files:saveData', [{ suggestedName: 'a', data: 'text' }], 'Invalid file data'],
  ['files:authorizeMediaTool', ['sh'], 'Invalid media tool'],
  ['files:extractScript', [{ name: 'a.docx', data: 'text' }], 'Invalid document input'],
  ['files:openExternal', [''], 'Invalid url'],
  ['maintenance:purgeReset', [[]], 'Invalid reset scope selection'],
  ['maintenance:purgeReset', [['logs', 'everything']], 'Invalid reset scope selection'],
  ['permissions:openSettings', ['camera'], 'Invalid permission settings request'],
  ['capture:labels', [{ show: 'Open' }], 'Invalid labels'],
  ['browser:bounds', [{ x: 0, y: 0, width: null, height: 1 }], 'Invalid browser bounds'],
  ['repair:translate', [{ ...translation, segments: [{ ...segment, end: '1' }] }], 'Invalid segment timing'],
  ['account:sign-in', [null], 'Invalid sign-in options'],
])('%s refuses %j before its service hears of it', (channel, args, message) => {
  const { bridge, call } = host();
  // Finds the service's place in the table from its channel, so rows need to name only the
  // channel. Members without a channel are passed over.
  const { group, name } = bridgeMembers.find(({ member }) => 'channel' in member && member.channel === channel)!;
  const service = vi.fn();
  bridge.register({ [group]: { [name]: service } });
  // An Error object makes the whole message count; a plain string would also accept a longer
  // message that contains it.
  expect(() => call(channel)(from(mainWindow), ...args)).toThrow(new Error(message));
  expect(service).not.toHaveBeenCalled();
});

test('a service gets what its member takes, and nothing else that a page sends', () => {
  const { bridge, call } = host();
  const useRemote = vi.fn();
  const chooseRuntimeLocation = vi.fn();
  bridge.register({ backend: { useRemote, chooseRuntimeLocation } });
  call('backend:useRemote')(from(mainWindow), { url: 'http://x', apiKey: '', more: 1 }, 'more');
  // The bridge puts an argument of its own in front, which slice drops. The unknown field and the
  // surplus argument must both be gone.
  expect(useRemote.mock.lastCall!.slice(1)).toEqual([{ url: 'http://x', apiKey: '' }]);
  call('backend:chooseRuntimeLocation')(from(mainWindow), 'x'.repeat(201));
  // A text of 201 characters is not refused here: the service is called with undefined in its
  // place.
  expect(chooseRuntimeLocation.mock.lastCall!.slice(1)).toEqual([undefined]);
});

/** Never runs: the type check fails as soon as one of these would pass it. */
export const misspelt = (bridge: OndrelleBridge): unknown[] => [
  // @ts-expect-error A member that isn't there.
  bridge.backend.getStats(),
  // @ts-expect-error A field that isn't there.
  bridge.backend.useRemote({ url: '', key: '' }),
  // @ts-expect-error A word that nobody knows.
  bridge.updates.setChannel('preview'),
  // @ts-expect-error A field of an answer that isn't there.
  bridge.account.get().then(({ signedin }) => signedin),
];
