/*
 * Runs an agent program once for a batch of lines and reads the translations from what it prints.
 * `translateByAgent` waits for a turn in the shared slot and makes a private folder;
 * `TranslationRun` then owns both, starts the program in that folder and collects its output.
 * Whoever takes a turn has to end it, and the folder has to go before that, but not while the
 * program still runs.
 */
import { tmpdir } from 'node:os';
import type { DubTranslationRequest } from '#bridge/table.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { DubTranslation } from '#shared/wire/agents.ts';
import type { AgentSlot, AgentTurn } from '../agent-slot.ts';
import { NewestText } from '../newest-text.ts';
import { makePrivateFolder, removePrivateFolder } from '../private-folders.ts';
import type { AgentPrograms } from '../processes/agent-programs.ts';
import { runAgent, type RunningAgent } from '../processes/run-agent.ts';
import { unlessAborted } from '#shared/utils/unless-aborted.ts';
import { checkTranslationRequest } from './check-request.ts';
import { prepareLaunch } from './launch.ts';
import { translationPrompt } from './prompt.ts';
import { findTranslations, providerRefusal } from './read-answer.ts';

export interface AgentWork {
  programs: Pick<AgentPrograms, 'find' | 'environment'>;
  slot: AgentSlot;
}

interface TranslationOptions {
  /** Its reason is what the translation then fails with, at once. */
  signal: AbortSignal;
  /** In place of the usual one; the answer has the same form. */
  prompt?: string;
  /**
   * When it is empty, no `--model` is passed and the program uses its own choice.
   */
  model?: string;
  timeoutMs?: number;
  /** Everything that the program prints. */
  onOutput?: (text: string) => void;
}

const USUAL_TIMEOUT_MS = 600_000;
const MAX_OUTPUT = 1_000_000;

/** Has an agent program answer with a text for each line, and do nothing else. */
export async function translateByAgent(
  work: AgentWork,
  request: DubTranslationRequest,
  options: TranslationOptions,
): Promise<DubTranslation> {
  checkTranslationRequest(request);
  const { signal } = options;
  const turn = work.slot.take();
  signal.addEventListener('abort', turn.leaving);
  // No run exists yet that could end the turn, so an abort while waiting, or a folder that can't
  // be made, has to end it here. Otherwise the slot would stay taken.
  const folder = await unlessAborted(turn.free, signal)
    .then(() => makePrivateFolder(tmpdir(), 'dub-agent'))
    .catch((error: unknown) => {
      turn.end();
      throw error;
    });
  const run = new TranslationRun(turn, folder);
  try {
    const output = await run.outputOf(work.programs, request, options);
    const ids = request.segments.map(({ id }) => id);
    return { agent: request.agent, translations: findTranslations(output, ids) };
  } finally {
    await run.leave();
  }
}

class TranslationRun {
  readonly #turn: AgentTurn;
  readonly #folder: string;
  /** While it runs. */
  #agent: RunningAgent | undefined;

  constructor(turn: AgentTurn, folder: string) {
    this.#turn = turn;
    this.#folder = folder;
  }

  async outputOf(
    programs: AgentWork['programs'],
    request: DubTranslationRequest,
    { signal, prompt, model = '', timeoutMs = USUAL_TIMEOUT_MS, onOutput = () => {} }: TranslationOptions,
  ): Promise<string> {
    const command = await programs.find(request.agent);
    signal.throwIfAborted();
    if (!command) throw new Error('That agent is not installed');
    const launch = await prepareLaunch(request.agent, prompt ?? translationPrompt(request), model, this.#folder);
    const env = await programs.environment(launch.env);
    // An abort during the two steps above shows only here. Nothing is awaited between this check
    // and the start, so no program is started for a translation that was already stopped.
    signal.throwIfAborted();

    const output = new NewestText(MAX_OUTPUT);
    // The promise below runs its function at once, so `fail` is the real one by the time it is
    // handed to `runAgent` and the timer.
    let fail = (_message: string) => {};
    const failure = new Promise<never>((_, reject) => (fail = (message) => reject(new Error(message))));
    const agent = runAgent({
      ...launch,
      command,
      env,
      cwd: this.#folder,
      // Only standard output can hold the answer; the rest goes to the listener alone. The inner
      // `onOutput` is the option, not this method, since a method's name isn't in scope in its own
      // body.
      onOutput(text, stream) {
        if (stream === 'stdout') output.add(text);
        onOutput(text);
      },
      onProblem: fail,
    });
    this.#agent = agent;
    void agent.ended.then(() => (this.#agent = undefined));
    const timer = setTimeout(fail, timeoutMs, 'Agent translation timed out');
    try {
      // Ends with whichever comes first: the program's end, a problem or the timeout, or an abort.
      const { code } = await unlessAborted(Promise.race([agent.ended, failure]), signal);
      // Looked for before the exit code, so that a refusal counts even with code 0 and isn't
      // hidden behind a bare number.
      const refusal = providerRefusal(output.text);
      if (refusal) throw refusal;
      if (code !== 0) {
        // A program that ended without a code counts as failed too, with `unknown` in the message.
        const told = String(code ?? 'unknown');
        throw new KnownFailure(`Agent translation failed (exit code ${told})`, { kind: 'agent_ended', code: told });
      }
      return output.text;
    } finally {
      clearTimeout(timer);
    }
  }

  /** A program that is slow to end holds up whoever comes next, not the one who has the outcome already. */
  async leave(): Promise<void> {
    const end = async () => {
      await removePrivateFolder(this.#folder, 'dub-agent');
      this.#turn.end();
    };
    const agent = this.#agent;
    // There is no agent if it never started or has ended already, and then the folder and the turn
    // can go at once. Otherwise `end` waits for the program, while `leave` returns right after
    // asking it to stop.
    if (!agent) return await end();
    this.#turn.leaving();
    agent.stop();
    void agent.ended.then(end);
  }
}
