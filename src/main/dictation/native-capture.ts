/*
 * Joins a `NativeOutput`, the shortcut setting, the recorder's window and the tray around one
 * `CaptureSession`. Keys arrive as events of the output and words as calls of the recorder's page;
 * the session receives both and is given the output's `request` for its own needs. The objects
 * reach one another through closures, so no callback may run before all of them exist. The
 * function returned takes everything apart again.
 */
import { join } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { JsonFile } from '#main/files/json-file.ts';
import { desktopBridgeCommand } from '#main/life/build-facts.ts';
import type { Host } from '#main/life/host.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import type { ShortcutState } from '#shared/wire/desktop.ts';
import { CaptureSession } from './capture-session.ts';
import type { ShortcutEvent } from '#main/desktop-bridge/client.ts';
import { NativeOutput } from './native-output.ts';
import { RecorderWindow } from './recorder-window.ts';
import { readShortcut, ShortcutSettings } from './shortcut-settings.ts';
import type { CaptureTray } from './tray.ts';

/** Puts dictation into other programs together: keys, recorder, tray, and the program that types. */
export function installNativeCapture(host: Host, tray: CaptureTray | undefined): () => Promise<void> {
  const { shell, bridge, build } = host;
  const file = new JsonFile(join(shell.app.path('userData'), 'dictation-shortcut.json'));

  const output = new NativeOutput(desktopBridgeCommand(build), {
    onShortcut: (event) => void onShortcut(event).catch(() => session.cancel()),
    onLost(reason) {
      shortcut.lost(reason);
      session.outputLost();
      refresh();
    },
    onFresh: () => void shortcut.restore().then(refresh),
  });
  const shortcut = new ShortcutSettings(output.request, (chosen) => file.write(chosen), readShortcut(file));
  // Takes a function, not the session itself, because the two need each other: the session shows
  // and hides this window, which in turn listens to the session.
  const recorder = new RecorderWindow(host, () => session);
  const session: CaptureSession = new CaptureSession({
    request: output.request,
    show: () => recorder.show(),
    hide: () => recorder.hide(),
    onChange: () => refresh(),
  });

  function refresh(): void {
    tray?.refresh({
      capturing: session.capturing,
      canStart: session.canStart(),
      accelerator: shortcut.getState().accelerator,
    });
  }
  const afterwards = async (state: Promise<ShortcutState>) => {
    const settled = await state;
    // Reached only when the change succeeded; a failure goes straight to the caller and leaves the
    // tray as it was.
    refresh();
    return settled;
  };

  async function onShortcut(event: ShortcutEvent): Promise<void> {
    if (!shortcut.enabled) {
      // A press brings a session with it even while the shortcut is off, so that session is turned
      // down by its id. Letting go needs no answer.
      if (event.pressed) await output.request({ method: 'reject', session: event.session });
      return;
    }
    if (event.pressed) {
      const { accelerator } = shortcut.getState();
      sendToLiveWindow(host.mainWindow, bridgeTable.capture.onShortcutPressed, accelerator);
    }
    await session.shortcut(event, shortcut.mode);
  }

  tray?.connect({
    start: () => void session.start('tray').catch(() => session.cancel()),
    stop: () => session.stop(),
    prime: () => void output.request({ method: 'prime_tray' }).catch(() => {}),
  });
  const off = bridge.register({
    capture: {
      // Calling this again while connected does nothing. After the page has navigated, the window
      // has disconnected, and the page must report ready anew to hear events.
      ready: () => recorder.connect(),
      accept: (_caller, id) => session.accept(id),
      deliver: (_caller, id, sequence, text) => session.deliver(id, sequence, text),
      phase(_caller, id, phase) {
        session.phase(id, phase);
        refresh();
      },
      finish: (_caller, id) => session.finish(id),
      cancel: (_caller, id) => session.cancelFor(id),
      stop: () => session.stop(),
      getShortcut: () => shortcut.getState(),
      setShortcut: (_caller, accelerator) => afterwards(shortcut.set(accelerator)),
      syncPreferences(_caller, { enabled, mode }) {
        // Plans the window for two seconds later and starts that wait afresh with every call, so
        // several quick changes still make one window. Turning dictation off does not remove it.
        if (enabled) recorder.prepare();
        return afterwards(shortcut.synchronize(enabled, mode));
      },
      labels(_caller, labels) {
        tray?.setLabels(labels);
        refresh();
      },
    },
  });

  return async () => {
    off();
    shortcut.close();
    // Stops the events to the page while the session is cancelled; `destroy` at the end also
    // clears a window that is still planned.
    recorder.disconnect();
    await session.cancel();
    output.close();
    recorder.destroy();
  };
}
