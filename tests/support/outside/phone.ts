import { setTimeout as wait } from 'node:timers/promises';
import WebSocket from 'ws';
import { ScriptedPerson } from '#speech/calls/scripted/scripted-person.ts';
import { USUAL_SCRIPT } from '#speech/control/phone-script.ts';
import { LINE_RATE } from '#speech/sound/rates.ts';
import { fromMuLaw, toMuLaw } from '#speech/telephony/mu-law.ts';
import type { Manner } from './telephony.ts';

const TICK_MS = 20;

interface PhoneOptions {
  sid: string;
  stream: string;
  number: string;
  manner: Manner;
  gateway: number;
  says: () => readonly Int16Array[] | Promise<readonly Int16Array[]>;
  hears: number;
  speed: number;
}

interface Message {
  event: string;
  media?: { payload: string };
  mark?: { name: string };
}

/** Somebody at a phone, connected by the provider with the socket that the speech service names. */
export class Phone {
  readonly sid: string;
  readonly number: string;
  readonly manner: Manner;
  /** All that was heard. */
  readonly heard: number[] = [];
  /** What the service told the provider to do. */
  orders = '';
  hadSound = false;
  isOver = false;
  readonly over: Promise<void>;
  readonly #options: PhoneOptions;
  #end = () => {};
  #socket: WebSocket | undefined;
  /** What was sent to this phone and is yet to be heard: sound, and marks between it. */
  #waiting: (Int16Array | string)[] = [];
  #person: ScriptedPerson | undefined;
  /** Something is being said to them. */
  #hears = false;

  constructor(options: PhoneOptions) {
    this.#options = options;
    this.sid = options.sid;
    this.number = options.number;
    this.manner = options.manner;
    this.over = new Promise((resolve) => (this.#end = resolve));
  }

  /** The provider does as it was told; after a socket has closed nothing more comes, and the call is over. */
  obey(orders: string) {
    this.orders = orders;
    const address = /<Stream url="wss:\/\/[^/]+(\/[^"]+)"/.exec(orders)?.[1];
    if (!address || this.isOver) return this.hangUp();
    const socket = new WebSocket(`ws://127.0.0.1:${this.#options.gateway}${address}`);
    this.#socket = socket;
    socket
      .on('open', () => void this.#talk())
      .on('message', (data: Buffer) => this.#take(JSON.parse(data.toString()) as Message))
      .on('error', () => {})
      .on('close', this.#finish);
  }

  hangUp() {
    if (this.#socket?.readyState === WebSocket.OPEN) this.#send({ event: 'stop', stop: { callSid: this.sid } });
    this.#socket?.close();
    this.#finish();
  }

  /** As when a tunnel ends in the middle of a call. */
  breakOff() {
    this.#socket?.terminate();
    this.#finish();
  }

  #finish = () => {
    this.isOver = true;
    this.#end();
  };

  #send(message: object) {
    this.#socket?.send(JSON.stringify({ ...message, streamSid: this.#options.stream }));
  }

  #take({ event, media, mark }: Message) {
    if (event === 'media') this.#waiting.push(fromMuLaw(Buffer.from(media!.payload, 'base64')));
    else if (event === 'mark') this.#waiting.push(mark!.name);
    else if (event === 'clear') {
      const marks = this.#waiting.filter((one) => typeof one === 'string');
      this.#waiting = [];
      this.#hears = false;
      for (const name of marks) this.#send({ event: 'mark', mark: { name } });
    }
  }

  /** Lets time pass on the line. */
  async #talk() {
    this.hadSound = true;
    const person = new ScriptedPerson(await this.#options.says(), {
      waitsS: USUAL_SCRIPT.waitsS,
      ...this.#options,
      interrupts: this.manner === 'interrupts',
    });
    this.#person = person;
    this.#send({ event: 'connected', protocol: 'Call', version: '1.0.0' });
    const mediaFormat = { encoding: 'audio/x-mulaw', sampleRate: LINE_RATE, channels: 1 };
    this.#send({ event: 'start', start: { callSid: this.sid, streamSid: this.#options.stream, mediaFormat } });
    for (let before = performance.now(); !this.isOver;) {
      await wait(TICK_MS);
      const now = performance.now();
      const length = Math.round(((now - before) / 1000) * this.#options.speed * LINE_RATE);
      before = now;
      const said = person.pass(length, this.#hear(length));
      if (this.isOver || this.#socket?.readyState !== WebSocket.OPEN) return;
      const payload = Buffer.from(toMuLaw(said)).toString('base64');
      this.#send({ event: 'media', media: { track: 'inbound', payload } });
      if (person.hasListened && this.manner === 'breaks off') return this.breakOff();
      if (person.hasListened && this.manner === 'hangs up') return this.hangUp();
    }
  }

  /** Gives for how much of this time there was something to hear. */
  #hear(length: number): number {
    let left = length;
    while (this.#waiting.length > 0 && left > 0) {
      const next = this.#waiting.shift()!;
      if (typeof next === 'string') {
        this.#send({ event: 'mark', mark: { name: next } });
        this.#hears = this.#waiting.length > 0;
        continue;
      }
      if (!this.#hears) this.#person?.beginToHear();
      this.#hears = true;
      const piece = next.subarray(0, left);
      this.heard.push(...piece);
      left -= piece.length;
      if (piece.length < next.length) this.#waiting.unshift(next.subarray(piece.length));
    }
    return length - left;
  }
}
