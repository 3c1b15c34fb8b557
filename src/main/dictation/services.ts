import { join } from 'node:path';
import { showWindow } from '#main/life/main-window.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import type { Services } from '#main/life/services.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { installDictation } from './install-dictation.ts';
import { trayImage } from './tray-image.ts';
import { CaptureTray } from './tray.ts';

/** Dictation into other programs, and the icon beside the clock that goes with it. */
export function dictationServices(): Pick<Services, 'tray' | 'capture'> {
  let captureTray: CaptureTray | undefined;
  return {
    tray(host) {
      const image = (name: string) => trayImage(join(host.build.folders.brand, name), process.platform);
      const tray = host.shell.createTray(image('32x32.png'), PRODUCT_NAME);
      captureTray = new CaptureTray(
        tray,
        { idle: image('32x32.png'), recording: image('tray-recording.png') },
        {
          show: () => showWindow(host),
          openSettings: () => showWindow(host, '/settings'),
          exit: () => host.observe(beginOrderlyQuit(host, { flush: true }), 'Orderly quit'),
        },
      );
      return () => tray.destroy();
    },
    capture: (host) => installDictation(host, captureTray),
  };
}
