/*
 * Joins the service groups of the application into one object. The backend and the file services
 * are made first, when the module loads, because other groups are built from them. Groups are
 * spread in order, so a key that occurs twice keeps the later value.
 */
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { accountServices } from './account/services.ts';
import { agentServices } from './agents/services.ts';
import { backgroundServices } from './background/services.ts';
import { dataServices } from './data/services.ts';
import { dictationServices } from './dictation/services.ts';
import { installApplicationMenu } from './life/application-menu.ts';
import { showWindow } from './life/main-window.ts';
import type { Services } from './life/services.ts';
import { backendServices } from './runtime/services.ts';
import { servingServices } from './serving/services.ts';
import { siteBrowserServices } from './site-browser/services.ts';
import { forgetTerminalCommand, terminalServices } from './terminal/services.ts';
import { updateServices } from './updates/services.ts';
import { fileServices } from './user-files/services.ts';
import { watchFolderServices } from './watch-folders/services.ts';

/**
 * Held in a constant so that all groups below get the same supervisor; calling the factory again
 * for each of them would not give that.
 */
const backend = backendServices();
const files = fileServices(backend.supervisor);

/** A service joins the application by its entry here; `life/services.ts` holds the order of start and quit. */
export const services: Services = {
  ...terminalServices,
  ...backend.services,
  ...servingServices(backend.supervisor),
  ...files.services,
  ...dataServices({ ...backend, ...files, forgetTerminalCommand }),
  ...siteBrowserServices,
  ...dictationServices(),
  ...agentServices(backend),
  ...watchFolderServices(backend.supervisor),
  ...accountServices(backend.supervisor),
  ...updateServices,
  ...backgroundServices(backend.supervisor),
  // The menu is installed in either case, but with a headless owner no window is shown.
  window: (host) => {
    installApplicationMenu(PRODUCT_NAME, host.shell.app);
    if (!host.headlessOwner) showWindow(host);
  },
};
