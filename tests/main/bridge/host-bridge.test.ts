import { expect, test, vi } from 'vitest';
import { bridgeMembers } from '#bridge/table.ts';
import { NOT_AVAILABLE, openBridge } from '#main/bridge/host-bridge.ts';
import type { Caller, Shell, ShellWindow } from '#shell/port.ts';

type Answer = (caller: Caller, ...args: unknown[]) => unknown;

const mainWindow = { page: {} } as ShellWindow;
const otherWindow = { page: {} } as ShellWindow;
const from = (window: ShellWindow, frame: Partial<Caller['frame']> = {}): Caller => ({
  window,
  page: window.page,
  frame: { id: '1', main: true, url: 'app://ondrelle/index.html', ...frame },
});

function host(main: ShellWindow | null = mainWindow) {
  const channels = new Map<string, Answer>();
  const connect = (channel: string, answer: Answer) => {
    channels.set(channel, answer);
    return () => {};
  };
  const shell = { bridge: { handle: connect, on: connect } } as unknown as Shell;
  return { bridge: openBridge({ shell, mainWindow: () => main }), call: (name: string) => channels.get(name)! };
}

const strangers: [string, Caller][] = [
  ['a frame inside the page', from(mainWindow, { main: false })],
  ['a page that has left the application', from(mainWindow, { url: 'https://example.com/index.html' })],
  ['another host of the scheme', from(mainWindow, { url: 'app://other/index.html' })],
  ['an address with a user name', from(mainWindow, { url: 'app://me@ondrelle/index.html' })],
  ['an address with a port', from(mainWindow, { url: 'app://ondrelle:1/index.html' })],
  ['no address at all', from(mainWindow, { url: '' })],
  ['a page that only claims the window', { ...from(mainWindow), page: otherWindow.page }],
];

test.each(strangers)('%s reaches no handler of any member', (_, caller) => {
  const { bridge, call } = host();
  const restart = vi.fn();
  const close = vi.fn();
  bridge.register({ backend: { restart }, window: { close } });
  for (const { member } of bridgeMembers) {
    if (member.kind !== 'request' && member.kind !== 'message') continue;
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
  expect(() => host(null).call(channel)(from(mainWindow))).toThrow(message);
  expect(() => host().call(channel)(from(mainWindow))).toThrow(NOT_AVAILABLE);
});

test('every window of the application may ask for what all of them need', () => {
  const { bridge, call } = host(null);
  const off = bridge.register({ backend: { websocketUrl: (_, path) => `wss://${String(path)}` } });
  expect(call('backend:websocketUrl')(from(otherWindow), 'x')).toBe('wss://x');
  off();
  expect(() => call('backend:websocketUrl')(from(otherWindow))).toThrow(NOT_AVAILABLE);
});
