import type { WebSocket } from 'ws';
import { type Heard, LINE_RATE } from '../calls/line.ts';
import { fromMuLaw, toMuLaw } from './mu-law.ts';

interface Speech {
  seconds: number;
  /** When its first word was heard. */
  begun: number | undefined;
  heard: (heard: Heard) => void;
}

interface Message {
  event?: string;
  streamSid?: string;
  media?: { payload?: string };
  mark?: { name?: string };
}

export interface SoundListener {
  /** Both sides can be heard from now on. */
  begun: () => void;
  hear: (sound: Int16Array) => void;
  /** The other one has hung up, or the connection broke. */
  gone: (how: 'hung up' | 'broken') => void;
}

/** Of one message to the provider, in samples. */
const PIECE = LINE_RATE / 5;
const CLOSE_MS = 2000;
/** The provider sends silence, too: where nothing comes, nobody is there any more. */
const SILENCE_MS = 10_000;

/** The sound of one call, both ways, over the socket that the provider has opened for it. */
export class CallSound {
  readonly #socket: WebSocket;
  readonly #closed: Promise<void>;
  readonly #speeches = new Map<string, Speech>();
  #stream = '';
  #count = 0;
  /** What the other one heard of all that was said. */
  heardSeconds = 0;

  constructor(socket: WebSocket, listener: SoundListener) {
    this.#socket = socket;
    let hungUp = false;
    const lost = setTimeout(() => socket.terminate(), SILENCE_MS).unref();
    socket.on('message', (data: Buffer) => {
      lost.refresh();
      const message = read(data);
      if (message?.event === 'start') {
        this.#stream = message.streamSid ?? '';
        listener.begun();
      } else if (message?.event === 'media')
        listener.hear(fromMuLaw(Buffer.from(message.media?.payload ?? '', 'base64')));
      else if (message?.event === 'mark') this.#finish(message.mark?.name ?? '');
      else if (message?.event === 'stop') {
        hungUp = true;
        socket.close();
      }
    });
    this.#closed = new Promise((resolve) => {
      socket.on('close', () => {
        clearTimeout(lost);
        this.hush();
        listener.gone(hungUp ? 'hung up' : 'broken');
        resolve();
      });
    });
  }

  speak(sound: Int16Array): Promise<Heard> {
    if (this.#socket.readyState !== this.#socket.OPEN) return Promise.resolve({ heardSeconds: 0 });
    const name = String(++this.#count);
    for (let at = 0; at < sound.length; at += PIECE) {
      const payload = Buffer.from(toMuLaw(sound.subarray(at, at + PIECE))).toString('base64');
      this.#send({ event: 'media', media: { payload } });
    }
    // Comes back once all before it was heard.
    this.#send({ event: 'mark', mark: { name } });
    return new Promise((heard) => {
      const begun = this.#speeches.size === 0 ? performance.now() : undefined;
      this.#speeches.set(name, { seconds: sound.length / LINE_RATE, begun, heard });
    });
  }

  hush() {
    if (this.#speeches.size === 0) return;
    this.#send({ event: 'clear' });
    const now = performance.now();
    for (const [name, { seconds, begun }] of this.#speeches)
      this.#settle(name, begun === undefined ? 0 : Math.min(seconds, (now - begun) / 1000));
  }

  /** Ends the call, since the provider has no other orders for it. */
  async close() {
    this.hush();
    this.#socket.close();
    const giveUp = setTimeout(() => this.#socket.terminate(), CLOSE_MS);
    await this.#closed;
    clearTimeout(giveUp);
  }

  #finish(name: string) {
    const speech = this.#speeches.get(name);
    if (!speech) return;
    this.#settle(name, speech.seconds);
    const [next] = this.#speeches.values();
    if (next) next.begun ??= performance.now();
  }

  #settle(name: string, heardSeconds: number) {
    const speech = this.#speeches.get(name);
    this.#speeches.delete(name);
    this.heardSeconds += heardSeconds;
    speech?.heard({ heardSeconds });
  }

  #send(message: object) {
    if (this.#socket.readyState === this.#socket.OPEN)
      this.#socket.send(JSON.stringify({ ...message, streamSid: this.#stream }));
  }
}

function read(data: Buffer): Message | undefined {
  try {
    return JSON.parse(data.toString('utf8')) as Message;
  } catch {
    return undefined;
  }
}
