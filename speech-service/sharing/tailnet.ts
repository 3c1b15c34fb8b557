import { createTurns } from '#shared/utils/in-turn.ts';
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';
import type { TailscaleResult, TailscaleStatus } from '#shared/wire/sharing.ts';
import { runProgram } from '../media/run.ts';
import { findProgram } from '../media/tools.ts';
import { say } from '../texts.ts';
import type { Sharing } from './sharing.ts';

const ASKED_S = 8;
const STARTS_WITHIN_MS = 15_000;

const connected = v.object({ BackendState: v.literal('Running'), Self: v.object({ DNSName: v.string() }) });

interface Served {
  url: string;
  end: () => void;
}

/** The studio for the person's own devices, wherever these are, through a private network that another program keeps. */
export class Tailnet {
  readonly #sharing: Sharing;
  readonly #inTurn = createTurns();
  #served: Served | undefined;

  constructor(sharing: Sharing) {
    this.#sharing = sharing;
  }

  async status(): Promise<TailscaleStatus> {
    const program = findProgram('tailscale');
    const name = program && (await nameInTailnet(program));
    return { installed: program !== undefined, running: Boolean(name), url: this.#served?.url ?? '' };
  }

  enable = () => this.#inTurn(() => this.#enable());

  disable = () =>
    this.#inTurn(async (): Promise<TailscaleResult> => {
      this.#served?.end();
      return { ok: true };
    });

  async #enable(): Promise<TailscaleResult> {
    if (this.#served) return { ok: true, url: this.#served.url };
    const program = findProgram('tailscale');
    if (!program) return { ok: false, error: say('Tailscale is not installed') };
    const name = await nameInTailnet(program);
    if (!name) return { ok: false, error: say('Tailscale is not connected. Open it and sign in') };
    const { port, pass, close } = await this.#sharing.listen('127.0.0.1', 0, [name]);
    const stop = new AbortController();
    const end = () => {
      stop.abort();
      close();
      if (this.#served?.end !== end) return;
      this.#served = undefined;
      this.#sharing.changed();
    };
    try {
      await serve(program, name, port, stop.signal, end);
    } catch (error) {
      end();
      return { ok: false, error: (error as Error).message };
    }
    this.#served = { url: `https://${name}/?pin=${pass.pin}`, end };
    this.#sharing.changed();
    return { ok: true, url: this.#served.url };
  }
}

/** What this computer is called there; nothing while it isn't connected. */
async function nameInTailnet(program: string): Promise<string | undefined> {
  try {
    const signal = new AbortController().signal;
    const { output } = await runProgram(program, ['status', '--json'], { signal, seconds: ASKED_S });
    return readAs(connected, valueIn(output))?.Self.DNSName.replace(/\.$/, '') || undefined;
  } catch {
    return undefined;
  }
}

/**
 * Runs in the foreground, so that nothing leads to this computer any more once the service has ended, however it did.
 * `ended` is called when that happens by itself.
 */
function serve(program: string, name: string, port: number, signal: AbortSignal, ended: () => void) {
  return new Promise<void>((resolve, reject) => {
    let said = '';
    const late = setTimeout(() => reject(new Error(said.trim() || say('Tailscale does not answer'))), STARTS_WITHIN_MS);
    const onOutput = (text: string) => {
      said += text;
      if (said.includes(`https://${name}`)) resolve();
      // It goes on waiting until the person has allowed it at this address.
      else if (/not enabled[^]*https:\/\/\S+\s/.test(said)) reject(new Error(said.trim()));
    };
    runProgram(program, ['serve', String(port)], { signal, seconds: Infinity, onOutput })
      .catch((error: Error) => reject(error))
      .finally(() => {
        clearTimeout(late);
        ended();
      });
  });
}
