/*
 * Speaks the D-Bus protocol over the Unix socket of the user's session. Calls, signals and replies
 * leave through one method that encodes header and body. Incoming bytes are gathered until a
 * message is whole, which then settles the waiting call with its serial number, reaches the signal
 * listeners, or is put to `answer`. A `Bus` comes only from `connect`, which finishes the login
 * and the first call before handing it out.
 */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { Listeners } from '../listeners.ts';
import { Reader, Writer } from './dbus-values.ts';

const CALL = 1;
const ANSWER = 2;
const FAILURE = 3;
const SIGNAL = 4;
/** Byte order, type, flags, version, length of the body, serial number, then the fields below. */
const HEADER = 'yyyyuua(yv)';
type Six = [number, number, number, number, number, number];
/** Whoever sends a signal or an answer waits for nothing. */
const NO_ANSWER = 1;
/**
 * The number of each header field, and the type of the variant that holds its value.
 */
const FIELDS = {
  path: { code: 1, type: 'o' },
  interface: { code: 2, type: 's' },
  member: { code: 3, type: 's' },
  destination: { code: 6, type: 's' },
  signature: { code: 8, type: 'g' },
};
const REPLY_SERIAL = { code: 5, type: 'u' };
const ERROR_NAME = { code: 4, type: 's' };
/**
 * Only read here: the bus itself fills in who sent a message.
 */
const SENDER = 7;

export interface BusCall {
  destination: string;
  path: string;
  interface: string;
  member: string;
  signature?: string;
  body?: readonly unknown[];
}
/** What another program asks of this one. */
export interface BusRequest {
  path: string;
  interface: string;
  member: string;
  body: unknown[];
}
export interface BusAnswer {
  signature: string;
  body: readonly unknown[];
}
export interface BusSignal {
  path: string;
  member: string;
  body: unknown[];
}

/** Where the bus of this user's desktop listens. Abstract names exist on Linux only. */
function socketPath(): string {
  const address = process.env['DBUS_SESSION_BUS_ADDRESS'] ?? '';
  // From "unix:path=/run/user/1000/bus,guid=1f" this takes "path" and "/run/user/1000/bus".
  // Without a match both stay undefined, which ends in the error below.
  const [, kind, name] = /unix:(?:[^;]*,)?(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!name) throw new Error('This desktop has no message bus');
  // A leading zero byte marks an abstract name for the socket; other names are paths. Special
  // characters arrive percent-encoded.
  return (kind === 'abstract' ? '\0' : '') + decodeURIComponent(name);
}

const hungUp = () => new Error('The message bus closed the connection');

/** A connection to the desktop's message bus, by which its programs offer their services to each other. */
export class Bus {
  readonly onSignal = new Listeners<[BusSignal]>();
  /**
   * Resolves however the connection ends, and never rejects.
   */
  readonly closed: Promise<undefined>;
  /** Answers other programs. Undefined: there is nothing of that name. */
  answer: (request: BusRequest) => BusAnswer | undefined = () => undefined;
  readonly #socket: Socket;
  /**
   * Calls without an answer yet, by serial number.
   */
  readonly #waiting = new Map<number, { resolve: (body: unknown[]) => void; reject: (error: Error) => void }>();
  #serial = 0;
  /**
   * The start of a message whose rest hasn't arrived.
   */
  #unread: Buffer = Buffer.alloc(0);

  private constructor(socket: Socket) {
    this.#socket = socket;
    socket.on('data', (chunk: Buffer) => this.#read(chunk));
    this.closed = new Promise((resolve) => socket.on('close', () => resolve(undefined)));
    // No answer can come any more, so calls still waiting fail instead of hanging.
    socket.on('close', () => {
      for (const { reject } of this.#waiting.values()) reject(hungUp());
    });
  }

  static async connect(): Promise<Bus> {
    const socket = connect(socketPath());
    // Rejects if connecting fails. Its error listener is gone afterwards, and a later error
    // without any listener would end the process, hence the next line.
    await once(socket, 'connect');
    socket.on('error', () => {});
    // A bus that has too many connections takes one more, and hangs up.
    socket.on('end', () => socket.destroy(hungUp()));
    // The protocol wants the digits of the user id as hex text: 1000 becomes "31303030".
    const user = Buffer.from(String(process.getuid?.() ?? '')).toString('hex');
    socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
    const [reply] = (await once(socket, 'data')) as [Buffer];
    if (!reply.toString().startsWith('OK')) {
      socket.destroy();
      throw new Error('The message bus refuses this user');
    }
    socket.write('BEGIN\r\n');
    // Starts listening for messages only now, so that the text of the login never reaches `#read`.
    const bus = new Bus(socket);
    const own = { destination: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus' };
    // The bus accepts no other call before this one.
    await bus.call({ ...own, interface: 'org.freedesktop.DBus', member: 'Hello' });
    return bus;
  }

  call({ signature = '', body = [], ...address }: BusCall): Promise<unknown[]> {
    return new Promise((resolve, reject) => {
      // The close event may be over already, and then nothing would settle this promise.
      if (this.#socket.destroyed) return reject(hungUp());
      const serial = this.#send(CALL, fieldsOf({ ...address, ...(signature ? { signature } : {}) }), signature, body);
      // Soon enough after sending, since data arrives in a later turn of the event loop. If
      // encoding throws, the promise rejects and no entry is left behind.
      this.#waiting.set(serial, { resolve, reject });
    });
  }

  /** Tells every program that listens. */
  signal({ signature = '', body = [], ...address }: Omit<BusCall, 'destination'>): void {
    this.#send(SIGNAL, fieldsOf({ ...address, ...(signature ? { signature } : {}) }), signature, body);
  }

  #send(type: number, fields: unknown[], signature: string, body: readonly unknown[]): number {
    // Starts at 1, because the protocol forbids 0.
    const serial = ++this.#serial;
    // Encoded first, as the header states its length. Alignment inside still fits, because the
    // body starts at a multiple of 8.
    const content = new Writer().all(signature, body).bytes();
    const flags = type === CALL ? 0 : NO_ANSWER;
    const header = new Writer().all(HEADER, ['l'.charCodeAt(0), type, flags, 1, content.length, serial, fields]);
    header.align(8);
    this.#socket.write(Buffer.concat([header.bytes(), content]));
    return serial;
  }

  close(): void {
    this.#socket.destroy();
  }

  #read(chunk: Buffer): void {
    this.#unread = Buffer.concat([this.#unread, chunk]);
    // A chunk can hold part of a message or several. The first 16 bytes contain both lengths
    // needed to find its end.
    while (this.#unread.length >= 16) {
      const fieldsLength = this.#unread.readUInt32LE(12);
      // Rounds up to a multiple of 8: with 109 bytes of fields, 125 becomes 128.
      const contentAt = (16 + fieldsLength + 7) & ~7;
      const end = contentAt + this.#unread.readUInt32LE(4);
      if (this.#unread.length < end) return;
      const message = this.#unread.subarray(0, end);
      // Cut off before it is handled, so a message that throws isn't met again.
      this.#unread = this.#unread.subarray(end);
      try {
        this.#receive(message, contentAt);
      } catch (error) {
        // Any program of the desktop can send anything: that must not end this one.
        console.warn('[bus] A message was passed over', error);
      }
    }
  }

  #receive(message: Buffer, contentAt: number): void {
    const [, type, , , , asked, list] = new Reader(message).all(HEADER) as [...Six, [number, unknown][]];
    // Each field was read as a pair of number and bare value, which is what a map takes.
    const fields = new Map(list);
    const body = new Reader(message.subarray(contentAt)).all((fields.get(FIELDS.signature.code) ?? '') as string);
    if (type === SIGNAL) {
      const [path, member] = [fields.get(FIELDS.path.code), fields.get(FIELDS.member.code)] as [string, string];
      return this.onSignal.emit({ path, member, body });
    }
    if (type === CALL) return this.#reply(asked, fields, body);
    const serial = fields.get(REPLY_SERIAL.code) as number;
    const waiting = this.#waiting.get(serial);
    // Each call is settled once; an answer that nobody waits for has no effect.
    this.#waiting.delete(serial);
    if (type === ANSWER) waiting?.resolve(body);
    const [reason] = body;
    if (type === FAILURE) waiting?.reject(new Error(typeof reason === 'string' ? reason : 'The message bus refused'));
  }

  #reply(asked: number, fields: Map<number, unknown>, body: unknown[]): void {
    const [path, from, member] = [FIELDS.path, FIELDS.interface, FIELDS.member].map(({ code }) => fields.get(code));
    const answer = this.answer({ path, interface: from, member, body } as BusRequest);
    // Goes back to the sender, with the serial number of its call, by which it finds what was
    // answered.
    const to = [
      [REPLY_SERIAL.code, [REPLY_SERIAL.type, asked]],
      [FIELDS.destination.code, [FIELDS.destination.type, fields.get(SENDER)]],
    ];
    if (!answer) {
      const name = [ERROR_NAME.code, [ERROR_NAME.type, 'org.freedesktop.DBus.Error.UnknownMethod']];
      this.#send(FAILURE, [...to, name], '', []);
      return;
    }
    const { signature } = answer;
    this.#send(ANSWER, signature ? [...to, ...fieldsOf({ signature })] : to, signature, answer.body);
  }
}

/**
 * Turns { member: 'Hello' } into [[3, ['s', 'Hello']]], the shape that "a(yv)" in the header asks
 * for.
 */
const fieldsOf = (named: Partial<Record<keyof typeof FIELDS, string>>): unknown[] =>
  Object.entries(named).map(([name, value]) => {
    const { code, type } = FIELDS[name as keyof typeof FIELDS];
    return [code, [type, value]];
  });
