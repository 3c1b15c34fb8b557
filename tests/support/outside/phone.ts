import { setTimeout as wait } from 'node:timers/promises';
import WebSocket from 'ws';
import { fromMuLaw, toMuLaw } from '#speech/telephony/mu-law.ts';
import type { Manner } from './telephony.ts';

const RATE = 8000;
const TICK_MS = 20;
/** So much a person hears before they cut in or leave, and so long they wait before they answer, in seconds. */
const CUT_IN_S = 0.8;
const MANNERS_S = 0.6;

interface PhoneOptions {
  sid: string;
  stream: string;
  number: string;
  manner: Manner;
  gateway: number;
  says: readonly Int16Array[];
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
  #says: Int16Array[];
  #saying: { sound: Int16Array; at: number } | undefined;
  /** How many things they have yet to hear before they speak. */
  #toHear: number;
  /** Of what is being said now. */
  #heardS = 0;
  #quietS = 0;

  constructor(options: PhoneOptions) {
    this.#options = options;
    this.sid = options.sid;
    this.number = options.number;
    this.manner = options.manner;
    this.#says = [...options.says];
    this.#toHear = options.hears;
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
      for (const name of marks) this.#send({ event: 'mark', mark: { name } });
    }
  }

  /** Lets time pass on the line. */
  async #talk() {
    this.hadSound = true;
    this.#send({ event: 'connected', protocol: 'Call', version: '1.0.0' });
    const mediaFormat = { encoding: 'audio/x-mulaw', sampleRate: RATE, channels: 1 };
    this.#send({ event: 'start', start: { callSid: this.sid, streamSid: this.#options.stream, mediaFormat } });
    for (let before = performance.now(); !this.isOver;) {
      await wait(TICK_MS);
      const now = performance.now();
      const length = Math.round(((now - before) / 1000) * this.#options.speed * RATE);
      before = now;
      this.#hear(length);
      if (this.isOver || this.#socket?.readyState !== WebSocket.OPEN) return;
      const payload = Buffer.from(toMuLaw(this.#say(length))).toString('base64');
      this.#send({ event: 'media', media: { track: 'inbound', payload } });
      this.#behave();
    }
  }

  #hear(length: number) {
    let left = length;
    while (this.#waiting.length > 0 && left > 0) {
      const next = this.#waiting.shift()!;
      if (typeof next === 'string') {
        this.#send({ event: 'mark', mark: { name: next } });
        if (this.#waiting.length > 0) continue;
        this.#toHear--;
        this.#heardS = 0;
        continue;
      }
      const piece = next.subarray(0, left);
      this.heard.push(...piece);
      left -= piece.length;
      if (piece.length < next.length) this.#waiting.unshift(next.subarray(piece.length));
    }
    const seconds = (length - left) / RATE;
    this.#heardS += seconds;
    this.#quietS = seconds > 0 ? 0 : this.#quietS + length / RATE;
  }

  #say(length: number): Int16Array {
    const piece = new Int16Array(length);
    if (!this.#saying) return piece;
    const { sound, at } = this.#saying;
    piece.set(sound.subarray(at, at + length));
    this.#saying.at += length;
    if (this.#saying.at >= sound.length) this.#saying = undefined;
    return piece;
  }

  #behave() {
    const { manner } = this;
    if (this.#heardS > CUT_IN_S && manner === 'breaks off') return this.breakOff();
    if (this.#heardS > CUT_IN_S && manner === 'hangs up') return this.hangUp();
    const cutsIn = manner === 'interrupts' && this.#toHear === 1 && this.#heardS > CUT_IN_S;
    const answers = this.#toHear <= 0 && this.#quietS > MANNERS_S;
    if (this.#saying || !(cutsIn || answers)) return;
    const sound = this.#says.shift();
    if (!sound) return;
    this.#saying = { sound, at: 0 };
    this.#toHear = 1;
  }
}
