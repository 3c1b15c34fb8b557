/*
 * Exercises createDialogs against a fake message bus on a Unix socket and shell scripts that pose
 * as zenity or kdialog. `answer` decides what the bus does with a dialog call: give a result, lose
 * the portal, or refuse, upon which a dialog program from PATH is asked instead. What was asked is
 * read back from `asked` and `notified` for the bus, and from a file of arguments for the script.
 * These variables and files are shared, so each test sets what it needs before it calls.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createDialogs } from '#shell/desktop/dialogs.ts';
import { Reader, Writer, type Variant } from '#shell/desktop/dbus-values.ts';
import type { ShellWindow } from '#shell/port.ts';

/**
 * Signature of a D-Bus message header. `message` writes with it and `serve` reads with it, so both
 * sides agree on the layout.
 */
const HEADER = 'yyyyuua(yv)';
const folder = mkdtempSync(join(tmpdir(), 'dialogs-'));
const dialogs = createDialogs('Ondrelle');
let bus: Server;
/** What the desktop's own dialog answers; undefined: this desktop has none. */
let answer: { outcome: number; uris: string[] } | 'dies' | undefined;
let asked: { title: string; options: Map<string, unknown> } | undefined;
let notified: unknown[] | undefined;

/**
 * Builds a whole message: type 2 is a reply, 3 an error and 4 a signal. The body is written first
 * because the header carries its length.
 */
function message(type: number, fields: [number, Variant][], signature: string, body: unknown[]): Buffer {
  const content = new Writer().all(signature, body).bytes();
  // Field 8 names the signature of the body and is left out when there is no body.
  const all = signature ? [...fields, [8, ['g', signature]]] : fields;
  const header = new Writer().all(HEADER, ['l'.charCodeAt(0), type, 0, 1, content.length, 1, all]);
  // The body starts on a multiple of 8 bytes. This padding is not counted in the length given in
  // the header.
  header.align(8);
  return Buffer.concat([header.bytes(), content]);
}

/** The message bus and the portal on it in one. */
function serve(socket: Socket): void {
  // Without a listener, an error on a socket would be thrown and end the test process.
  socket.on('error', () => {});
  socket.on('data', (data) => {
    const text = data.toString('latin1');
    if (text.startsWith('\0AUTH')) return void socket.write('OK 1234\r\n');
    // 'BEGIN\r\n' is 7 bytes long, and the first call may follow it in the same chunk. If nothing
    // follows, there is no message to read yet.
    const call = data.subarray(text.startsWith('BEGIN') ? 7 : 0);
    if (call.length === 0) return;
    const reader = new Reader(call);
    const [, , , , , serial, list] = reader.all(HEADER) as [...number[], [number, unknown][]] as unknown[];
    const fields = new Map(list as [number, unknown][]);
    // Field 5 carries the serial of the call, by which the caller matches the reply to its
    // question.
    const reply: [number, Variant][] = [[5, ['u', serial]]];
    if (fields.get(3) === 'Hello') return void socket.write(message(2, reply, 's', [':1.7']));
    if (fields.get(3) === 'AddMatch') return void socket.write(message(2, reply, '', []));
    if (fields.get(3) === 'Notify') {
      reader.align(8);
      notified = reader.all('susssasa{sv}i');
      return void socket.write(message(2, reply, 'u', [1]));
    }
    // An error reply stands for a desktop without the portal and sends the dialogs on to a
    // program.
    if (!answer) return void socket.write(message(3, reply, 's', ['No such interface']));
    reader.align(8);
    const [, title, options] = reader.all('ssa{sv}') as [string, string, [string, unknown][]];
    asked = { title, options: new Map(options) };
    // The portal's request path is made from the caller's bus name and its token. The '1_7' here
    // must therefore agree with the ':1.7' given in reply to Hello, or the answer would go to a
    // path that nobody listens to.
    const path = `/org/freedesktop/portal/desktop/request/1_7/${String(asked.options.get('handle_token'))}`;
    // The call succeeds, but then the portal's name passes to an empty owner, which means that its
    // process is gone. No Response will follow, so the dialog has to end by this signal.
    if (answer === 'dies') {
      const change: [number, Variant][] = [
        [1, ['o', '/org/freedesktop/DBus']],
        [3, ['s', 'NameOwnerChanged']],
      ];
      socket.write(message(2, reply, 'o', [path]));
      return void socket.write(message(4, change, 'sss', ['org.freedesktop.portal.Desktop', ':1.3', '']));
    }
    const response = [answer.outcome, [['uris', ['as', answer.uris]]]];
    // The answer overtakes the reply to the call, as a quick dialog's may.
    socket.write(
      message(
        4,
        [
          [1, ['o', path]],
          [3, ['s', 'Response']],
        ],
        'ua{sv}',
        response,
      ),
    );
    socket.write(message(2, reply, 'o', [path]));
  });
}

beforeAll(async () => {
  bus = createServer(serve);
  await new Promise<void>((resolve) => bus.listen(join(folder, 'bus'), resolve));
  const program = join(folder, 'zenity');
  writeFileSync(
    program,
    `#!/bin/sh\nprintf '%s\\n' "$@" > ${folder}/arguments\ncat ${folder}/output\nexit $(cat ${folder}/code)\n`,
  );
  chmodSync(program, 0o755);
  vi.stubEnv('PATH', `${folder}:${process.env['PATH']}`);
});
beforeEach(() => {
  // Set before each test, because some of them remove the address or point it at another bus.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', `unix:path=${folder}/bus,guid=12`);
});
afterAll(() => {
  vi.unstubAllEnvs();
  bus.close();
  rmSync(folder, { recursive: true, force: true });
});

function zenityAnswers(output: string, code: number): void {
  writeFileSync(join(folder, 'output'), output);
  writeFileSync(join(folder, 'code'), String(code));
}
const zenityArguments = () => readFileSync(join(folder, 'arguments'), 'utf8').trimEnd().split('\n');
const filters = [{ name: 'Audio', extensions: ['wav'] }];

test("files are chosen in the desktop's own dialog", async () => {
  answer = { outcome: 0, uris: ['file:///home/me/Gr%C3%BC%C3%9Fe.wav'] };
  expect(await dialogs.save(null, { start: '/home/me/take.wav', filters })).toBe('/home/me/Grüße.wav');
  expect(asked?.title).toBe('Ondrelle');
  expect(asked?.options.get('current_name')).toBe('take.wav');
  // The folder travels as bytes with a closing zero, not as a string.
  expect(Buffer.from(asked?.options.get('current_folder') as number[]).toString()).toBe('/home/me\0');
  expect(asked?.options.get('filters')).toEqual([['Audio', [[0, '*.wav']]]]);
  answer = { outcome: 1, uris: [] };
  expect(await dialogs.open(null, { pick: 'directory' })).toBeNull();
  // Neither a cancelled dialog nor a portal that vanishes is an error; both count as nothing
  // chosen.
  answer = 'dies';
  expect(await dialogs.open(null, { pick: 'file' })).toBeNull();
});

test('several files can be opened at once, whichever way their ending is written', async () => {
  const several = { multiple: true, filters };
  answer = { outcome: 0, uris: ['file:///home/me/one.wav', 'file:///home/me/two.WAV'] };
  expect(await dialogs.openFiles(null, several)).toEqual(['/home/me/one.wav', '/home/me/two.WAV']);
  expect(asked?.options.get('multiple')).toBe(true);
  // For opening, each letter matches in both cases, so 'wav' becomes '[wW][aA][vV]' and two.WAV is
  // offered too. The save dialog above keeps the plain '*.wav'.
  expect(asked?.options.get('filters')).toEqual([['Audio', [[0, '*.[wW][aA][vV]']]]]);
  answer = undefined;
  // The separator is '//' and the next path begins with its own '/', which gives three slashes in
  // a row.
  zenityAnswers('/home/me/one.wav///home/me/two.WAV\n', 0);
  expect(await dialogs.openFiles(null, several)).toEqual(['/home/me/one.wav', '/home/me/two.WAV']);
  expect(zenityArguments()).toContain('--file-filter=Audio | *.[wW][aA][vV]');
  zenityAnswers('', 1);
  expect(await dialogs.openFiles(null, several)).toEqual([]);
});

test('a name with a line break never makes another file the chosen one', async () => {
  answer = undefined;
  const secret = join(folder, 'secret.mp4');
  // As an unpacked archive may have it.
  const odd = join(folder, 'films', `folder\n${secret}`);
  mkdirSync(dirname(odd), { recursive: true });
  // Split at its line break, `odd` reads as this file followed by `secret`. Both exist, so
  // checking for existence alone would not expose the mistake.
  const beside = join(folder, 'films', 'folder');
  for (const file of [secret, odd, beside]) writeFileSync(file, '');
  zenityAnswers(`${odd}//${secret}\n`, 0);
  expect(await dialogs.openFiles(null, { multiple: true })).toEqual([odd, secret]);

  const programs = join(folder, 'kde');
  mkdirSync(programs);
  // PATH is about to hold this folder alone, so that kdialog is found and zenity is not; the
  // script still needs cat.
  symlinkSync('/bin/cat', join(programs, 'cat'));
  writeFileSync(join(programs, 'kdialog'), `#!/bin/sh\ncat ${folder}/output\n`, { mode: 0o755 });
  const path = process.env['PATH'];
  vi.stubEnv('PATH', programs);
  onTestFinished(() => void vi.stubEnv('PATH', path));
  zenityAnswers(`${secret}\n${folder}/output\n`, 0);
  expect(await dialogs.openFiles(null, { multiple: true })).toEqual([secret, `${folder}/output`]);
  // kdialog's output has one path per line, which leaves these two unclear. The first looks like
  // two existing files, and the second has a line that is no absolute path. Both must be refused,
  // not guessed at.
  for (const output of [`${odd}\n`, `${secret}\nfour.mp4\n`]) {
    zenityAnswers(output, 0);
    await expect(dialogs.openFiles(null, { multiple: true })).rejects.toThrow('line break');
  }
});

test('without one, a dialog program asks', async () => {
  answer = undefined;
  zenityAnswers('/home/me/new take.wav\n', 0);
  expect(await dialogs.save(null, { start: '/home/me/take.wav', filters })).toBe('/home/me/new take.wav');
  expect(zenityArguments()).toContain('--filename=/home/me/take.wav');
  // With no bus address at all, the program must be asked just the same.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', undefined);
  zenityAnswers('', 1);
  expect(await dialogs.open(null, { pick: 'file' })).toBeNull();
});

test('a dialog goes with the window that it belongs to', async () => {
  answer = undefined;
  const program = join(folder, 'waiting');
  mkdirSync(program);
  // The `open` file tells that the program is running. exec turns the shell itself into sleep, so
  // ending that one process leaves no child behind.
  writeFileSync(join(program, 'zenity'), `#!/bin/sh\n: > ${program}/open\nexec sleep 60\n`, { mode: 0o755 });
  const path = process.env['PATH'];
  vi.stubEnv('PATH', `${program}:${path}`);
  onTestFinished(() => void vi.stubEnv('PATH', path));
  let close = () => {};
  // Keeps the listener so that the test can close the window itself, and returns an unsubscribe
  // function as the real method would.
  const window = { onClosed: (listener: () => void) => ((close = listener), () => {}) } as unknown as ShellWindow;
  const chosen = dialogs.save(window, {});
  // Closing earlier could come before the program has started and would test another case.
  await expect.poll(() => existsSync(join(program, 'open'))).toBe(true);
  close();
  expect(await chosen).toBeNull();
});

test('a message bus with too many connections, which hangs up at once, holds no question back', async () => {
  // Connecting succeeds and the end follows at once, so the failure shows only during the
  // handshake.
  const full = createServer((socket) => void socket.on('error', () => {}).end());
  await new Promise<void>((resolve) => full.listen(join(folder, 'full'), resolve));
  onTestFinished(() => void full.close());
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', `unix:path=${folder}/full`);
  zenityAnswers('/home/me/take.wav\n', 0);
  expect(await dialogs.open(null, { pick: 'file' })).toBe('/home/me/take.wav');
});

// Exit code 0 means the preset button, here 2. With code 1 a printed label is looked up among the
// buttons, so 'Keep a copy' gives 1, and no output means the cancel button, 0.
test.each([
  { output: '', code: 0, button: 2 },
  { output: 'Keep a copy\n', code: 1, button: 1 },
  { output: '', code: 1, button: 0 },
])('a question answers with the index of its button: $button', async ({ output, code, button }) => {
  zenityAnswers(output, code);
  const buttons = ['Cancel', 'Keep a copy', 'Replace'];
  const question = { title: 'Replace?', message: '<b> & co', buttons, preset: 2, cancel: 0 };
  expect(await dialogs.ask(null, question)).toBe(button);
  expect(zenityArguments()).toContain('--text=<b> & co');
});

test('what needs no answer is told by the desktop itself where no dialog program is', async () => {
  const path = process.env['PATH'];
  vi.stubEnv('PATH', '/nowhere');
  onTestFinished(() => void vi.stubEnv('PATH', path));
  const notice = { title: 'Could not start', message: 'Could not start', buttons: ['Close'], preset: 0, cancel: 0 };
  expect(await dialogs.ask(null, { ...notice, detail: 'No browser <here> & there' })).toBe(0);
  // Notify's fourth and fifth arguments are heading and text. The text may hold markup, so '&' and
  // '<' are escaped, while '>' may stay.
  expect(notified?.slice(3, 5)).toEqual(['Could not start', 'No browser &lt;here> &amp; there']);
  // Without a program and without a bus there is no way left to tell the user, so the call has to
  // fail.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', undefined);
  await expect(dialogs.ask(null, notice)).rejects.toThrow('No program for dialogs');
});
