/*
 * Tests the tray icon against a real message bus: a private dbus-daemon is started and a second
 * connection plays the desktop's panel. The panel takes the watcher's name, waits for the icon to
 * register, then reads its menu and clicks entries as a real one would. Panel and bus are both
 * replaced midway, and the icon has to register again each time with its current state. The
 * remaining tests cover the macOS images and the encoding of messages.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { trayImage } from '#main/dictation/tray-image.ts';
import { CaptureTray } from '#main/dictation/tray.ts';
import { Bus } from '#shell/desktop/dbus.ts';
import { Reader, Writer } from '#shell/desktop/dbus-values.ts';
import { BusTray } from '#shell/desktop/tray.ts';

const WATCHER = 'org.kde.StatusNotifierWatcher';
const labels = { show: 'Open Ondrelle', start: 'Dictate', stop: 'Stop', settings: 'Settings', exit: 'Exit' };

async function startBus(at?: string) {
  const where = at ? [`--address=${at}`] : [];
  const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address=1', ...where], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  // The daemon prints its address once it is listening, so the first output both carries the
  // address and says that clients may connect.
  const [text] = (await once(daemon.stdout, 'data')) as [Buffer];
  const address = text.toString().trim();
  // Connections to the session bus look here for the address, so the test stays off the desktop's
  // own bus.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address);
  onTestFinished(() => {
    daemon.kill();
    vi.unstubAllEnvs();
  });
  return {
    async restart() {
      daemon.kill();
      await once(daemon, 'exit');
      // The new daemon has to listen where the old one did, or the icon couldn't find it again.
      // The guid belongs to a single daemon and is cut off: unix:path=/tmp/x,guid=1f becomes
      // unix:path=/tmp/x.
      await startBus(address.replace(/,guid=.*/, ''));
    },
  };
}

/** A panel with a place for icons, as the desktop starts it. */
async function startPanel() {
  const bus = await Bus.connect();
  let item = '';
  // Set before the name is requested, because an icon may register the moment the watcher appears.
  bus.answer = ({ member, body }) => {
    if (member === 'RegisterStatusNotifierItem') item = String(body[0]);
    return { signature: '', body: [] };
  };
  const own = { destination: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus', interface: 'org.freedesktop.DBus' };
  await bus.call({ ...own, member: 'RequestName', signature: 'su', body: [WATCHER, 0] });
  await expect.poll(() => item, { timeout: 10_000 }).not.toBe('');
  const menu = { destination: item, path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
  const facts = { destination: item, path: '/StatusNotifierItem', interface: 'org.freedesktop.DBus.Properties' };
  return {
    close: () => bus.close(),
    async entries() {
      // Parent 0 is the root of the menu, depth -1 asks for all levels, and the empty list asks
      // for all properties.
      const layout = await bus.call({ ...menu, member: 'GetLayout', signature: 'iias', body: [0, -1, []] });
      const [, , children] = layout[1] as [number, unknown, [number, [string, unknown][]][]];
      return children.map(([, entry]) => {
        // The menu protocol leaves out properties that have their default value, so a missing
        // enabled means true. A separator has no label and is shown as a dash; disabled entries
        // are put in brackets.
        const { label = '—', enabled = true } = Object.fromEntries(entry) as { label?: string; enabled?: boolean };
        return enabled ? label : `(${label})`;
      });
    },
    open: () => bus.call({ ...menu, member: 'AboutToShow', signature: 'i', body: [0] }),
    click: (id: number) =>
      bus.call({ ...menu, member: 'Event', signature: 'isvu', body: [id, 'clicked', ['s', ''], 0] }),
    /** As any program of the desktop can: without the arguments that belong to it. */
    ask: (member: string) => void bus.call({ ...menu, member }).catch(() => {}),
    icon: async () => (await bus.call({ ...facts, member: 'Get', signature: 'ss', body: ['', 'IconName'] }))[0],
  };
}

test('the icon tells whether somebody is listened to, starts and ends that, and survives its panel and the bus', async () => {
  const bus = await startBus();
  const icon = new BusTray('idle.png', 'Ondrelle');
  onTestFinished(() => icon.destroy());
  const app = { show: vi.fn(), openSettings: vi.fn(), exit: vi.fn() };
  const capture = { start: vi.fn(), stop: vi.fn(), prime: vi.fn() };
  const tray = new CaptureTray(icon, { idle: 'idle.png', recording: 'recording.png' }, app);
  tray.connect(capture);
  const first = await startPanel();
  tray.refresh({ capturing: false, canStart: true });
  // Without labels there is nothing to write into the menu, so it stays empty even after a
  // refresh.
  expect(await first.entries()).toEqual([]);

  tray.setLabels(labels);
  tray.refresh({ capturing: false, canStart: true });
  expect(await first.entries()).toEqual(['Open Ondrelle', '—', 'Dictate', 'Settings', '—', 'Exit']);
  await first.open();
  // Entry 3 is the one that starts or stops, depending on the last refresh.
  await first.click(3);
  expect([capture.prime, capture.start].map((called) => called.mock.calls.length)).toEqual([1, 1]);

  // Both calls arrive without a body. The layout request afterwards shows that the connection has
  // outlived them.
  first.ask('EventGroup');
  first.ask('GetGroupProperties');
  expect(await first.entries()).toHaveLength(6);

  first.close();
  const next = await startPanel();
  tray.refresh({ capturing: true, canStart: false });
  expect(await next.icon()).toBe('recording.png');
  expect((await next.entries())[2]).toBe('Stop');
  await next.click(3);
  expect(capture.stop).toHaveBeenCalledTimes(1);
  tray.refresh({ capturing: false, canStart: false });
  expect((await next.entries())[2]).toBe('(Dictate)');
  await next.click(3);
  // Still the one call from the first panel: a click on a disabled entry is ignored, even when a
  // program sends it regardless.
  expect(capture.start).toHaveBeenCalledTimes(1);

  await bus.restart();
  expect(await (await startPanel()).icon()).toBe('idle.png');
});

test('macOS gets shapes that it colours by itself', () => {
  const brand = join(import.meta.dirname, '../../../src/main/public/brand');
  for (const name of ['32x32.png', 'tray-recording.png']) {
    expect(trayImage(join(brand, name), 'linux')).toBe(join(brand, name));
    // On macOS the path leads to another image. Bytes 16 to 23 of a PNG hold its width and height,
    // here 36 by 36.
    const png = readFileSync(trayImage(join(brand, name), 'darwin'));
    expect(png.subarray(16, 24)).toEqual(Buffer.from([0, 0, 0, 36, 0, 0, 0, 36]));
  }
  expect(() => trayImage('/brand/other.png', 'darwin')).toThrow('Unsupported macOS tray icon: other.png');
});

test('a long menu is written whole, wherever in a message its numbers stand', () => {
  // Numbers are aligned to four bytes, so the padding after the text changes with its length.
  // These lengths go through each remainder and take the message from 244 bytes to more than 256.
  for (let length = 230; length < 280; length++) {
    const values = ['x'.repeat(length), -7, length];
    expect(new Reader(new Writer().all('siu', values).bytes()).all('siu')).toEqual(values);
  }
});
