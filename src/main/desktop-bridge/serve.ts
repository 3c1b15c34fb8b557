import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import { dictationSeparator } from '#shared/utils/capture-protocol.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';
import type { Desktop, OpenDesktop, Outcome } from './desktop.ts';
import { WatchedFolders, type WatchedUpload } from './watched-folders.ts';

/** In a terminal they would be commands. */
const CONTROLS = /[^\P{Cc}\n\t]/gu;

type Request = Record<string, unknown> & { id: number; method: string };

/**
 * Answers the application's requests, one JSON object in a line each way, until it ends them. What other programs are
 * told to do happens here, outside the application, which can't be held up by them.
 */
export async function serve(input: Readable, output: Writable, openDesktop: OpenDesktop): Promise<void> {
  // Numbers of an earlier run may still be about in the application.
  let lastSession = Date.now();
  const targets = new Map<number, unknown>();
  const folders = new WatchedFolders();
  const write = (line: object) => output.write(`${JSON.stringify(line)}\n`);

  let opened: Promise<Desktop> | undefined;
  const desktop = () =>
    (opened ??= openDesktop(onShortcut).catch((error: unknown) => {
      opened = undefined;
      throw error;
    }));

  async function begin(): Promise<number> {
    const target = await (await desktop()).target();
    const session = ++lastSession;
    targets.set(session, target);
    return session;
  }

  // A key let go that was pressed in an earlier run has a number of no dictation.
  let pressed = Promise.resolve(lastSession);
  function onShortcut(down: boolean): void {
    if (down) pressed = begin();
    pressed.then(
      (session) => write({ event: 'shortcut', pressed: down, session }),
      () => {},
    );
  }

  // One text after the other, whoever sends them.
  const inTurn = createTurns();
  let last: { session: unknown; target: unknown; text: string } | undefined;
  /** The first words of a dictation may go on from those of the one before. */
  async function insert(session: unknown, target: unknown, text: string): Promise<Outcome> {
    const there = await desktop();
    const goesOn = last && last.session !== session && last.target === target && there.isUntouched();
    const delivery = await there.insert(target, (goesOn ? dictationSeparator(last!.text, text) : '') + text);
    write({ event: 'delivered', session, ...delivery });
    const outcome = delivery.reason === undefined ? 'inserted' : 'copied';
    last = outcome === 'inserted' ? { session, target, text } : undefined;
    return outcome;
  }

  const forget = ({ session }: Request) => void targets.delete(session as number);

  const methods: Record<string, (request: Request) => unknown> = {
    begin,
    reject: forget,
    finish: forget,
    activate: () => {},
    deliver: ({ session, text }) => {
      // Unknown after an earlier run of this program has broken down: then the words are at least not lost.
      const target = targets.get(session as number);
      return inTurn(() => insert(session, target, String(text).replace(CONTROLS, '')));
    },
    copy: ({ text }) => inTurn(async () => (await desktop()).copy(String(text))),
    set_shortcut: async ({ accelerator }) => (await desktop()).setShortcut(accelerator as string | null),
    prime_tray: async () => (await desktop()).primeTray(),
    watch_register: ({ path }) => folders.register(String(path)),
    watch_scan: ({ token }) => folders.scan(String(token)),
    watch_enqueue: (request) => folders.enqueue(request as unknown as WatchedUpload),
  };

  for await (const line of createInterface({ input })) {
    const request = JSON.parse(line) as Request;
    const answer = async () => {
      const method = methods[request.method];
      if (!method) throw new Error(`Unknown request ${request.method}`);
      return method(request);
    };
    void answer().then(
      (result = null) => write({ id: request.id, result }),
      (error: unknown) => {
        const message = error instanceof Error ? error.message : String(error);
        write({ id: request.id, error: message, reason: reasonOf(error) });
      },
    );
  }
  await (await opened)?.close();
}
