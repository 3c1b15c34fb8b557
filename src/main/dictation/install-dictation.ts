/*
 * Connects the desktop bridge, the shortcut setting, the recorder's window and the tray around one
 * `Captures`, which holds the state of the dictations. Key presses come in from the bridge's
 * process and words from the recorder's page; both lead to requests to that same process. Changes
 * that the tray shows end in `refresh`. The function returned takes everything apart, in an order
 * that matters.
 */
import { join } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { hostFile } from '#main/files/host-file.ts';
import { desktopBridgeCommand } from '#main/life/build-facts.ts';
import type { Host } from '#main/life/host.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import { showWindow } from '#main/life/main-window.ts';
import type { ShortcutState } from '#shared/wire/desktop.ts';
import { Captures } from './captures.ts';
import type { ShortcutEvent } from '#main/desktop-bridge/client.ts';
import { LastingDesktopBridge } from './lasting-desktop-bridge.ts';
import { RecorderWindow } from './recorder-window.ts';
import { keptShortcut, readShortcut, ShortcutSettings } from './shortcut-settings.ts';
import type { CaptureTray } from './tray.ts';

/** Puts dictation into other programs together: keys, recorder, tray, and the desktop bridge. */
export function installDictation(host: Host, tray: CaptureTray | undefined): () => Promise<void> {
  const { shell, bridge, build } = host;
  const file = hostFile(join(shell.app.path('userData'), 'dictation-shortcut.json'), keptShortcut);

  /** The journal keeps few records: whatever hinders a long dictation is one of them. */
  const hindrances = new Set<string>();
  // Made first, because its `request` is handed to the settings and to the captures. Its callbacks
  // name constants declared further down, so none of them may run before those are set.
  const desktop = new LastingDesktopBridge(desktopBridgeCommand(build), {
    onShortcut: (event) => void onShortcut(event).catch(() => captures.cancel()),
    // "Dictation types nothing there" is asked long after; who typed what is nobody's business.
    onDelivery({ session, ...delivery }) {
      host.deliveries.record(delivery);
      // The session is part of this key but not of the record: twenty pieces of one dictation,
      // copied for the same reason, make one journal record, and the next dictation makes its own.
      const told = [session, ...Object.values(delivery)].join('\n');
      if (delivery.reason === undefined || hindrances.has(told)) return;
      hindrances.add(told);
      host.journal.record({ dictation: 'only copied', ...delivery }, 'unhandledRejection');
    },
    onLost(reason) {
      host.journal.record(reason, 'unhandledRejection');
      shortcut.lost(reason);
      captures.bridgeLost();
      refresh();
    },
    onFresh: () => void shortcut.restore().then(refresh),
  });
  const onFailure = (error: unknown) => host.journal.record(error, 'unhandledRejection');
  const shortcut = new ShortcutSettings(desktop.request, (chosen) => file.write(chosen), readShortcut(file), onFailure);
  const recorder = new RecorderWindow(host, () => captures);
  const captures = new Captures({
    request: desktop.request,
    show: () => recorder.show(),
    hide: () => recorder.hide(),
    onChange: () => refresh(),
    onFailure,
  });

  host.endDictation = () => captures.end();

  function refresh(): void {
    // Both can be false at once: while a start from the tray waits for its session, nobody is
    // listened to yet, and a second start is not possible.
    tray?.refresh({ capturing: captures.capturing, canStart: captures.canStart() });
  }
  const afterwards = async (state: Promise<ShortcutState>) => {
    const settled = await state;
    refresh();
    return settled;
  };

  async function onShortcut(event: ShortcutEvent): Promise<void> {
    if (!shortcut.enabled) {
      if (event.pressed) await desktop.request({ method: 'reject', session: event.session });
      return;
    }
    if (event.pressed) {
      const { accelerator } = shortcut.getState();
      sendToLiveWindow(host.mainWindow, bridgeTable.capture.onShortcutPressed, accelerator);
    }
    // In toggle mode, a press with session 8 while 7 is listening stops 7 and rejects 8. In hold
    // mode, letting go of 7 stops it.
    await captures.shortcut(event, shortcut.mode);
  }

  tray?.connect({
    start: () => void captures.start('tray').catch(() => captures.cancel()),
    stop: () => captures.stop(),
    prime: () => void desktop.request({ method: 'prime_tray' }).catch(() => {}),
  });
  const off = bridge.register({
    capture: {
      ready: () => recorder.connect(),
      accept: (_caller, id) => captures.accept(id),
      deliver: (_caller, id, sequence, text) => captures.deliver(id, sequence, text),
      phase(_caller, id, phase, issue) {
        captures.phase(id, phase, issue);
        // `Captures.phase` announces no change itself, yet a phase such as 'transcribing' already
        // makes room for the next start.
        refresh();
      },
      finish: (_caller, id) => captures.finish(id),
      cancel: (_caller, id) => captures.cancelFor(id),
      stop: () => captures.stop(),
      setUp: () => showWindow(host, '/settings/models/dictation'),
      getShortcut: () => shortcut.getState(),
      setShortcut: (_caller, accelerator) => afterwards(shortcut.set(accelerator)),
      syncPreferences(_caller, { enabled, mode }) {
        if (enabled) recorder.prepare();
        return afterwards(shortcut.synchronize(enabled, mode));
      },
      labels(_caller, labels) {
        tray?.setLabels(labels);
        refresh();
      },
    },
  });

  // The page's calls are cut off first. Disconnecting the recorder leaves the captures without a
  // listener, so cancelling ends the earlier dictations too, not just the newest. It sends
  // requests, so the bridge is closed after it.
  return async () => {
    off();
    shortcut.close();
    recorder.disconnect();
    await captures.cancel();
    desktop.close();
    recorder.destroy();
  };
}
