import type { CallLine } from '#shared/wire/calls.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { forLog } from '../refusal.ts';
import type { Service } from '../service.ts';
import { engineForPhone, speakForPhone } from '../studio/phone-sound.ts';
import { wordsUntil } from '../speech/words-until.ts';
import type { Profile } from '../studio/voices.ts';
import { conversationFor, CUT_OFF, readReply, REMARKS } from './agent-words.ts';
import { apologyFor } from './apology.ts';
import { askModel } from './ask-model.ts';
import { taskOf } from './call-settings.ts';
import { followCaller } from './follow-caller.ts';
import type { Leg } from './line.ts';
import { joinSound, secondsOf } from './line-sound.ts';
import { isOwnVoice } from './own-voice.ts';
import type { PhoneCall } from './phone-call.ts';
import { onlyWaits } from './still-there.ts';

/** After so long a silence the agent speaks again; after so many it hangs up. */
const QUIET_MS = 8000;
const MOST_SILENCES = 2;
/** Who isn't told who calls speaks first, as people do who pick up. */
const HELLO_MS = 2500;
/** So long after the last word it may come back. */
const ECHO_MS = 1000;

export interface Plan {
  profile: Profile;
  /** Empty: the engine in use. */
  engine: string;
  /** Spoken to its end before anything else; none if empty. */
  firstLine: string;
  /** Of the first line, unless its words tell it. */
  language?: string;
  /** Said instead of an apology to whoever calls and never gets an answer. */
  greeting?: string;
}

/** What the agent will say, ready to be heard. */
interface Thought {
  words: string;
  hangsUp: boolean;
  sound: Int16Array | undefined;
}

interface Thinking {
  thought: Promise<Thought>;
  stop: AbortController;
}

/** What is said on a call that was answered: by the agent, or by the person who has taken it over. */
export class Conversation {
  /** Why the agent had to end the call, if it had to. */
  failure: string | undefined;
  readonly #service: Service;
  readonly #call: PhoneCall;
  readonly #leg: Leg;
  readonly #plan: Plan;
  readonly #over = new AbortController();
  /** One mouth says one thing after the other. */
  readonly #inTurn = createTurns();
  #written = () => Promise.resolve();
  /** What the agent is about to say, or is saying; none while it listens. */
  #turn: AbortController | undefined;
  /** What the agent thinks of until it begins to say it. It may be interrupted and still go on. */
  #thinking: Thinking | undefined;
  /** How often the agent has answered. */
  #replies = 0;
  /** How much of what the other side says is not understood yet: it is their turn until all is. */
  #heard = 0;
  /** The other side has said something, or cut the agent off, and has got no answer yet. */
  #isAwaited = false;
  #silences = 0;
  #quiet: ReturnType<typeof setTimeout> | undefined;
  /** What may still come back over the other phone. */
  #spoken: Int16Array | undefined;
  #doubts = 0;
  /** Whoever picks up would hang up on silence, so it is made while the phone rings. */
  readonly #firstSound: Promise<Int16Array> | undefined;
  #inFirstLine = false;
  #isLate = false;
  #byVoicemail = false;

  constructor(service: Service, call: PhoneCall, leg: Leg, plan: Plan) {
    this.#service = service;
    this.#call = call;
    this.#leg = leg;
    this.#plan = plan;
    if (plan.firstLine) this.#firstSound = this.#soundOf(plan.firstLine, this.#over.signal, plan.language);
    this.#firstSound?.catch(this.#breakOff);
  }

  async begin(by: 'person' | 'voicemail') {
    this.#byVoicemail = by === 'voicemail';
    this.#written = followCaller(this.#service, this.#call, this.#leg, {
      // Behind a voicemail nobody listens, whatever sounds there.
      ignores: (recent) => this.#byVoicemail || this.#isEcho(recent),
      begins: () => {
        this.#heard++;
        this.#silences = 0;
        this.#isAwaited = this.#pause() || this.#isAwaited;
      },
      said: (text) => {
        this.#heard--;
        // Slow models would never come to an answer if everybody who wonders about that made them begin anew.
        if (!onlyWaits(text)) this.#forget();
        // A cough while the words before it were being understood takes nothing back.
        this.#isAwaited ||= text !== '' || this.#thinking !== undefined;
        if (this.#isAwaited) this.#reply();
        else this.#waitFor(QUIET_MS);
      },
    });
    const remark = this.#byVoicemail ? REMARKS.voicemail : undefined;
    if (this.#firstSound) await this.#introduce(this.#firstSound, remark).catch(this.#breakOff);
    else if (remark) this.#reply(remark);
    else this.#waitFor(HELLO_MS);
  }

  /**
   * Nothing is said before the first line, and nothing cuts it off. What comes next is ready when it ends, so that nobody
   * wonders who is there.
   */
  async #introduce(sound: Promise<Int16Array>, remark: string | undefined) {
    const { signal } = this.#over;
    const { firstLine } = this.#plan;
    this.#inFirstLine = true;
    // Its turn comes first, also when somebody who has taken over types faster than it is made.
    const spoken = this.#inTurn(async () => this.#play(firstLine, await sound, signal));
    spoken.catch(() => {});
    await sound;
    // Whoever has spoken into the silence before it wants an answer.
    if (!this.#call.takeover) this.#begin(remark, [{ speaker: 'agent', text: firstLine, t: 0 }, ...this.#call.lines]);
    await spoken;
    this.#inFirstLine = false;
    this.#reply(remark);
  }

  /** The time for the call is nearly over. */
  hurry() {
    this.#isLate = true;
    if (this.#quiet) this.#reply();
  }

  /** Words of the person whose call it is. They are on their way once this settles. */
  async say(text: string) {
    const { signal } = this.#over;
    const sound = await this.#soundOf(text, signal);
    this.#giveWay();
    this.#inTurn(() => this.#play(text, sound, signal)).then(
      () => this.#waitFor(QUIET_MS),
      () => {},
    );
  }

  /** The call was taken over, or handed back. */
  changeHands() {
    if (this.#call.takeover) this.#giveWay();
    else if (this.#byVoicemail) this.#reply(REMARKS.voicemail);
    else if (this.#call.lines.at(-1)?.speaker === 'caller') this.#reply();
    else this.#waitFor(QUIET_MS);
  }

  /** The line has ended. Settles once the last words are written down. */
  async end() {
    this.#over.abort();
    this.#giveWay();
    await this.#inTurn(() => Promise.resolve());
    await this.#written();
  }

  /** An echo now and then sounds strange for a moment; who interrupts speaks on. */
  #isEcho(recent: Int16Array): boolean {
    if (!this.#spoken) return false;
    this.#doubts = isOwnVoice(recent, this.#spoken) ? 0 : this.#doubts + 1;
    return this.#doubts < 2;
  }

  /** The agent stops, whatever it does. */
  #giveWay() {
    this.#pause();
    this.#forget();
    this.#isAwaited = false;
  }

  #forget() {
    this.#thinking?.stop.abort();
    this.#thinking = undefined;
  }

  /** The agent says nothing more for now. Gives whether it was about to, or did. */
  #pause(): boolean {
    clearTimeout(this.#quiet);
    this.#quiet = undefined;
    const wasBusy = this.#turn !== undefined;
    this.#turn?.abort();
    this.#turn = undefined;
    if (wasBusy) this.#call.setAgent('listening');
    return wasBusy;
  }

  get #isAgentsTurn() {
    return !this.#over.signal.aborted && !this.#inFirstLine && !this.#call.takeover && this.#heard === 0;
  }

  #waitFor(ms: number) {
    clearTimeout(this.#quiet);
    if (!this.#isAgentsTurn) return;
    this.#call.setAgent('listening');
    this.#quiet = setTimeout(() => {
      if (this.#byVoicemail || ++this.#silences > MOST_SILENCES) this.#leg.hangUp();
      else this.#reply(REMARKS.silent);
    }, ms);
  }

  /** Says what it thinks of already, or else thinks first. */
  #reply(remark?: string) {
    this.#pause();
    if (!this.#isAgentsTurn) return;
    this.#isAwaited = false;
    const turn = (this.#turn = new AbortController());
    const signal = AbortSignal.any([turn.signal, this.#over.signal]);
    this.#takeTurn(this.#thinking ?? this.#begin(remark), signal).then(
      () => {
        if (this.#turn !== turn) return;
        this.#turn = undefined;
        this.#waitFor(QUIET_MS);
      },
      (error: Error) => {
        if (!signal.aborted) void this.#giveUp(error);
      },
    );
  }

  #begin(remark?: string, lines?: readonly CallLine[]): Thinking {
    const stop = new AbortController();
    const thought = this.#think(remark, AbortSignal.any([stop.signal, this.#over.signal]), lines);
    // Whoever waits for it hears of a failure.
    thought.catch(() => {});
    return (this.#thinking = { thought, stop });
  }

  async #think(remark: string | undefined, signal: AbortSignal, lines = this.#call.lines): Promise<Thought> {
    const messages = conversationFor(
      taskOf(this.#service, this.#call.record),
      lines,
      this.#isLate ? REMARKS.late : remark,
    );
    const { words, hangsUp } = await askModel(this.#service, messages, signal, this.#replies, readReply);
    return { words, hangsUp, sound: words ? await this.#soundOf(words, signal) : undefined };
  }

  async #takeTurn({ thought }: Thinking, signal: AbortSignal) {
    this.#call.setAgent('thinking');
    const { words, hangsUp, sound } = await thought;
    if (signal.aborted) return;
    this.#thinking = undefined;
    if (sound && (await this.#inTurn(() => this.#play(words, sound, signal)))) this.#replies++;
    // A voicemail gets one message, whether or not the model knows when to stop.
    if ((hangsUp || this.#byVoicemail) && !signal.aborted) this.#leg.hangUp();
  }

  async #soundOf(text: string, signal: AbortSignal, language?: string) {
    const pieces: Int16Array[] = [];
    const { profile, engine } = this.#plan;
    const wish = { text, language, voice_id: profile.id, engine };
    await speakForPhone(this.#service, wish, signal, (piece) => pieces.push(piece));
    return joinSound(pieces);
  }

  /** What was not heard was not said. */
  async #play(text: string, sound: Int16Array, signal: AbortSignal): Promise<boolean> {
    if (signal.aborted) return false;
    const t = this.#call.seconds;
    const hush = () => this.#leg.hush();
    signal.addEventListener('abort', hush);
    this.#call.setAgent('speaking');
    this.#call.draft('agent', text, t);
    this.#spoken = sound;
    const { heardSeconds } = await this.#leg.speak(sound);
    setTimeout(() => this.#spoken === sound && (this.#spoken = undefined), ECHO_MS).unref();
    signal.removeEventListener('abort', hush);
    const heard = heardSeconds / secondsOf(sound);
    const words = heard > 0.97 ? text : wordsUntil(text, heard);
    if (words) this.#call.say('agent', words === text ? text : words + CUT_OFF, t);
    else this.#call.draft('agent', '', t);
    this.#call.setAgent('listening');
    return words !== '';
  }

  /** Without its first line a call doesn't go on, whoever speaks on it: nobody would know that it is an AI's voice. */
  #breakOff = (error: Error) => {
    if (this.#over.signal.aborted) return;
    this.#service.journal.write(`A call has no first line: ${forLog(error)}`);
    this.failure = error.message;
    this.#leg.hangUp();
    // Own words may be waiting for their turn.
    this.#over.abort();
  };

  async #giveUp(error: Error) {
    if (this.#over.signal.aborted) return;
    this.#service.journal.write(`The agent can't go on with a call: ${forLog(error)}`);
    // Whoever has taken over needs no agent.
    if (this.#call.takeover) return;
    this.failure = error.message;
    const { signal } = this.#over;
    const { profile, engine, greeting } = this.#plan;
    const { words, language } =
      greeting && this.#replies === 0
        ? { words: greeting }
        : apologyFor(this.#call.lines, engineForPhone(this.#service, engine), profile.language);
    const sound = await this.#soundOf(words, signal, language).catch(() => undefined);
    if (sound) await this.#inTurn(() => this.#play(words, sound, signal));
    this.#leg.hangUp();
  }
}
