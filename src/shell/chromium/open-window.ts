import { randomUUID } from 'node:crypto';
import type { FloatingWindow } from '../desktop/floating-window.ts';
import { lateModule, readLateModules } from '../late-modules.ts';
import { WAITING_PAGE } from './addresses.ts';
import type { RunningBrowser } from './browser.ts';
import { rememberFirstPlace } from './first-place.ts';
import type { Helper } from './helper.ts';
import { BrowserGone, type Pipe, type Session } from './pipe.ts';
import { silence } from './silence.ts';
import type { ChromiumWindow } from './window.ts';

const floatingWindow = lateModule(() => import('../desktop/floating-window.ts'));

/** By far more than a page needs to get ready for its first address. */
const SILENT_MS = 3000;
/** From the loaded page until somebody has seen it. Drawing it for the first time is what a graphics driver may fail at. */
const FIRST_LOOK_MS = 2000;

/** A browser that windows can be opened in. */
export interface Running extends RunningBrowser {
  /** Loaded when it is first needed: the first window opens without it. */
  helper: () => Promise<Helper>;
  profileDir: string;
  /** Ends once pages of the application's origin can be loaded. */
  admitted: Promise<unknown>;
  /** The page of the window that the browser opens by itself, until somebody takes it. */
  waitingPage: Promise<string> | undefined;
}

interface Opening {
  /** Makes a new page what pages of the application are. */
  prepare: (page: Session, targetId: string) => Promise<unknown>;
  floating: boolean;
  headless: boolean;
}

/** Ends once somebody has seen the window's page. */
export async function openWindow(
  window: ChromiumWindow,
  running: Running,
  { prepare, floating, headless }: Opening,
): Promise<void> {
  const { pipe, admitted, helper, profileDir } = running;
  const waitingPage = floating ? undefined : running.waitingPage;
  const visible = waitingPage !== undefined;
  if (visible) running.waitingPage = undefined;
  const targetId = await (waitingPage ?? newWindow(pipe, await helper()));
  const placed = pipe.browser.send('Browser.getWindowForTarget', { targetId });
  if (visible) {
    window.onPlaced.add((...place) => void rememberFirstPlace(profileDir, ...place).catch(() => {}));
  }
  const session = await pipe.attach(targetId);
  const onItsOwn = floating && !headless ? await takeOut(session) : undefined;
  const renew = async () => {
    const page = await renewPage(pipe, session, targetId);
    await prepare(page, targetId);
    return page;
  };
  // A page whose process has ended fails, or answers nothing.
  const first = Promise.race([prepare(session, targetId), silence(SILENT_MS)]);
  first.catch(() => {});
  const { windowId } = await placed;
  window.open({ helper, pipe, windowId, targetId, visible, floating: onItsOwn });
  const page = await first.then(
    () => session,
    () => Promise.race([renew(), silence()]),
  );
  await admitted;
  const seen = new Promise<void>((resolve) => {
    const off = window.page.onLoaded(() => {
      off();
      helper().catch(() => {});
      readLateModules();
      setTimeout(resolve, FIRST_LOOK_MS).unref();
    });
  });
  window.page.use(page);
  // A browser that breaks down before has kept the application from starting.
  await Promise.race([seen, running.exited.then(() => Promise.reject(new BrowserGone()))]);
}

/** For a window whose page has crashed before it could be used, as on a machine that is short of memory. */
async function renewPage(pipe: Pipe, { id }: Session, targetId: string): Promise<Session> {
  await pipe.browser.send('Target.detachFromTarget', { sessionId: id });
  const session = await pipe.attach(targetId);
  await session.send('Page.navigate', { url: WAITING_PAGE });
  return session;
}

/** Hands a new window over to the desktop, which finds it by its title. */
async function takeOut(page: Session): Promise<FloatingWindow | undefined> {
  const title = randomUUID();
  await page.send('Runtime.evaluate', { expression: `document.title = '${title}'` });
  return (await floatingWindow()).FloatingWindow.take(title);
}

/** The page of one more, which is minimized. */
async function newWindow({ browser }: Pipe, helper: Helper): Promise<string> {
  const address = `about:blank#${randomUUID()}`;
  await helper.createWindow(address);
  const { targetInfos } = await browser.send('Target.getTargets');
  const target = targetInfos.find(({ url }) => url === address);
  if (!target) throw new Error('The browser made no page for the window');
  return target.targetId;
}
