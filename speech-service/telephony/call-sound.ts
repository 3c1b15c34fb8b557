import * as v from 'valibot';
import type { WebSocket } from 'ws';
import { readKept, usually } from '#shared/utils/stored.ts';
import type { Heard } from '../calls/line.ts';
import { LINE_RATE } from '../sound/rates.ts';
import { fromMuLaw, toMuLaw } from './mu-law.ts';

const text = usually(v.string(), '');
/** Whoever is at the other end may send anything. */
const told = v.object({
  event: text,
  streamSid: text,
  media: usually(v.object({ payload: v.string() }), { payload: '' }),
  mark: usually(v.object({ name: v.string() }), { name: '' }),
});

interface Speech {
  /** In samples. */
  heard: number;
  left: number;
  settle: (heard: Heard) => void;
}

export interface SoundListener {
  /** Both sides can be heard from now on. */
  begun: () => void;
  hear: (sound: Int16Array) => void;
  /** The other one has hung up, or the connection broke. */
  gone: (how: 'hung up' | 'broken') => void;
}

/** Of speech, in samples: the provider tells of each once it was heard. */
const PIECE = LINE_RATE / 5;
const CLOSE_MS = 2000;
/** The provider sends silence, too: where nothing comes, nobody is there any more. */
const SILENCE_MS = 10_000;

/** The sound of one call, both ways, over the socket that the provider has opened for it. */
export class CallSound {
  readonly #socket: WebSocket;
  readonly #closed: Promise<void>;
  /** On their way to the other one, by their names there. */
  readonly #pieces = new Map<string, { speech: Speech; length: number }>();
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
      const { event, streamSid, media, mark } = readKept(told, data.toString('utf8'));
      if (event === 'start') {
        this.#stream = streamSid;
        listener.begun();
      } else if (event === 'media') listener.hear(fromMuLaw(Buffer.from(media.payload, 'base64')));
      else if (event === 'mark') this.#hasHeard(mark.name);
      else if (event === 'stop') {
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
    if (this.#socket.readyState !== this.#socket.OPEN || sound.length === 0)
      return Promise.resolve({ heardSeconds: 0 });
    return new Promise((settle) => {
      const speech: Speech = { heard: 0, left: sound.length, settle };
      for (let at = 0; at < sound.length; at += PIECE) {
        const piece = sound.subarray(at, at + PIECE);
        const name = String(++this.#count);
        this.#pieces.set(name, { speech, length: piece.length });
        this.#send({ event: 'media', media: { payload: Buffer.from(toMuLaw(piece)).toString('base64') } });
        this.#send({ event: 'mark', mark: { name } });
      }
    });
  }

  hush() {
    if (this.#pieces.size === 0) return;
    this.#send({ event: 'clear' });
    const cutOff = new Set([...this.#pieces.values()].map(({ speech }) => speech));
    this.#pieces.clear();
    for (const { heard, settle } of cutOff) settle({ heardSeconds: heard / LINE_RATE });
  }

  /** Ends the call, since the provider has no other orders for it. */
  async close() {
    this.hush();
    this.#socket.close();
    const giveUp = setTimeout(() => this.#socket.terminate(), CLOSE_MS);
    await this.#closed;
    clearTimeout(giveUp);
  }

  #hasHeard(name: string) {
    const piece = this.#pieces.get(name);
    if (!piece) return;
    this.#pieces.delete(name);
    const { speech, length } = piece;
    speech.heard += length;
    speech.left -= length;
    this.heardSeconds += length / LINE_RATE;
    if (speech.left === 0) speech.settle({ heardSeconds: speech.heard / LINE_RATE });
  }

  #send(message: object) {
    if (this.#socket.readyState === this.#socket.OPEN)
      this.#socket.send(JSON.stringify({ ...message, streamSid: this.#stream }));
  }
}
