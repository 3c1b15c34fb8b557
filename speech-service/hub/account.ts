import { readFile, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import * as v from 'valibot';
import { readAs } from '#shared/utils/stored.ts';
import type { TokenSource, TokenState } from '#shared/wire/outside.ts';
import { askJson } from '../outside/http-client.ts';
import { mask, type Secrets } from '../outside/secrets.ts';

const HUB_TOKEN = 'hub-token';

/** Whose token it is, by the hub's answer. */
const person = v.object({ name: v.string() });

/** From where a token may come; the first one that is set is used. */
const SOURCES = ['app', 'env', 'hf-cli'] as const;
type Source = (typeof SOURCES)[number];

type Verdict = Pick<TokenSource, 'whoami_ok' | 'whoami_user'>;

/** The account that models are fetched with. */
export class HubAccount {
  readonly #secrets: Secrets;
  /** What the hub said of each token, until the service ends. */
  readonly #verdicts = new Map<string, Verdict>();
  readonly #ask: (token: string) => ReturnType<typeof askJson>;

  constructor(secrets: Secrets, ask: (token: string) => ReturnType<typeof askJson>) {
    this.#secrets = secrets;
    this.#ask = ask;
  }

  async token(): Promise<string | undefined> {
    return (await this.#tokens()).find(({ token }) => token)?.token;
  }

  /** With `fresh` the hub is asked anew. */
  async describe(fresh: boolean): Promise<TokenState> {
    const tokens = await this.#tokens();
    if (fresh) await Promise.all(tokens.flatMap(({ token }) => (token ? [this.#check(token)] : [])));
    return {
      sources: tokens.map(({ source, token }) => ({
        source,
        set: token !== undefined,
        ...(token && this.#about(token)),
      })),
      active: tokens.find(({ token }) => token)?.source,
    };
  }

  #about = (token: string): Omit<TokenSource, 'source' | 'set'> => ({
    masked: mask(token),
    whoami_ok: null,
    ...this.#verdicts.get(token),
  });

  async save(token: string) {
    await this.#secrets.set(HUB_TOKEN, token);
    await this.#check(token);
  }

  async forget(commandLineToo: boolean) {
    await this.#secrets.forget(HUB_TOKEN);
    if (commandLineToo) await rm(commandLineFile(), { force: true });
  }

  async #check(token: string) {
    try {
      const { status, value } = await this.#ask(token);
      if (status === 200) this.#verdicts.set(token, { whoami_ok: true, whoami_user: readAs(person, value)?.name });
      else if (status === 401 || status === 403) this.#verdicts.set(token, { whoami_ok: false });
    } catch {
      // Nobody could be asked, which says nothing about the token.
      this.#verdicts.delete(token);
    }
  }

  #tokens = (): Promise<{ source: Source; token: string | undefined }[]> =>
    Promise.all(SOURCES.map(async (source) => ({ source, token: (await this.#read(source))?.trim() || undefined })));

  async #read(source: Source): Promise<string | undefined> {
    if (source === 'app') return this.#secrets.get(HUB_TOKEN);
    if (source === 'env') return process.env['HF_TOKEN'];
    return await readFile(commandLineFile(), 'utf8').catch(() => undefined);
  }
}

/** Where the hub's own command line keeps its sign-in. */
const commandLineFile = () => join(process.env['HF_HOME'] || join(homedir(), '.cache', 'huggingface'), 'token');
