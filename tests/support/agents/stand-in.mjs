#!/usr/bin/env node
/**
 * Stands in for every agent program, under each one's name. It does what a word in the request asks for, such as
 * "#crash"; "#help" lists them all. Without one it says what it was asked.
 */
import { spawn } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * The name under which the program was started selects the form of its output and its way to the
 * application.
 */
const name = basename(process.argv[1]);
const args = process.argv.slice(2);
// This has to come before standard input is read, which would wait for an end that a mere version
// query may never send.
if (args.includes('--version')) {
  console.log(`${name} 1.0.0 (stand-in)`);
  process.exit();
}

const prompt = args.includes('--file')
  ? readFileSync(args[args.indexOf('--file') + 1], 'utf8')
  : readFileSync(0, 'utf8');
/**
 * Only the section below the heading counts, up to the next heading of that level, so a #word
 * elsewhere in the prompt sets nothing off. Without the section, the whole prompt is the request.
 */
const request = /## User report\n([^]*?)(?=\n## |$)/.exec(prompt)?.[1].trim() ?? prompt;

/**
 * Resolves once the bytes are handed over. Without waiting for that, process.exit could cut off
 * output that is still on its way into a pipe.
 */
const write = (bytes) => new Promise((done) => process.stdout.write(bytes, done));
const line = (event) => `${JSON.stringify(event)}\n`;
const message = (text) => ({ role: 'assistant', content: [{ type: 'text', text }] });
const EVENTS = {
  codex: (text) => `${text}\n`,
  claude: (text) => line({ type: 'assistant', message: message(text) }),
  opencode: (text) => line({ type: 'text', part: { text } }),
  // In parts, and then whole.
  pi: (text) =>
    [text.slice(0, 5), text.slice(5)]
      .map((delta) => line({ type: 'message_update', message: message(text), assistantMessageEvent: { delta } }))
      .join('') + line({ type: 'message_end', message: message(text) }),
};
let last = '';
/**
 * Keeps the text as well, because the closing event for claude repeats the last one.
 */
const say = (text) => write(EVENTS[name]((last = text)));

/** One request to the application, by the one way that this agent's program has been given. */
async function ask(method, path, body) {
  const tools = toolServer();
  return tools ? await askThroughTools(tools, { method, path, body }) : await askDirectly(method, path, body);
}

/**
 * Returns undefined for an agent without a tool server, which makes ask go to the application
 * directly.
 */
function toolServer() {
  if (name === 'claude' && args.includes('--mcp-config')) {
    const {
      command,
      args: rest,
      env,
    } = JSON.parse(readFileSync(args[args.indexOf('--mcp-config') + 1], 'utf8')).mcpServers.ondrelle;
    // One configuration separates the program from its arguments and the other has them in one
    // list, so both are brought into the list form here.
    return { command: [command, ...rest], env };
  }
  const config = openCodeConfig();
  return config && { command: config.mcp.ondrelle.command, env: config.mcp.ondrelle.environment };
}
const openCodeConfig = () =>
  name === 'opencode' ? JSON.parse(readFileSync(process.env.OPENCODE_CONFIG, 'utf8')) : undefined;

async function askDirectly(method, path, body) {
  const { baseUrl, headers } = JSON.parse(readFileSync(process.env.ONDRELLE_REPAIR_CONTEXT_FILE, 'utf8'));
  // A form is sent without a content type, because fetch has to add its own with the boundary
  // between the parts.
  const answer = await fetch(baseUrl + path, {
    method,
    headers: {
      ...headers,
      ...(body instanceof FormData || body === undefined ? {} : { 'content-type': 'application/json' }),
    },
    body: body instanceof FormData || body === undefined ? body : JSON.stringify(body),
  });
  return { status: answer.status, text: await answer.text() };
}

async function askThroughTools({ command: [program, ...rest], env }, call) {
  // The server gets only PATH and what its configuration lists, not the rest of this program's
  // environment.
  const server = spawn(program, rest, { env: { PATH: process.env.PATH, ...env }, stdio: ['pipe', 'pipe', 'inherit'] });
  // The protocol wants the greeting and its confirmation before the first call. All three are
  // written without waiting, as the answer is recognised by its id 2.
  const messages = [
    { id: 1, method: 'initialize', params: { protocolVersion: '2025-06-18' } },
    { method: 'notifications/initialized' },
    { id: 2, method: 'tools/call', params: { name: 'api_request', arguments: call } },
  ];
  for (const message of messages) server.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
  let output = '';
  for await (const piece of server.stdout.setEncoding('utf8')) {
    output += piece;
    // Whatever follows the last line break may be half a message, so it is left for the next
    // round. All complete lines are parsed anew each time.
    const answer = output
      .split('\n')
      .slice(0, -1)
      .map((line) => JSON.parse(line))
      .find(({ id }) => id === 2);
    if (!answer) continue;
    server.stdin.end();
    const [{ text }] = answer.result.content;
    // "HTTP 202" with a body below it gives 202 and that body. A text without such a first line
    // gives status 0 and is itself the body.
    const [, status = '0', body = text] = /^HTTP (\d+)\n?([^]*)$/.exec(text) ?? [];
    return { status: Number(status), text: body };
  }
  throw new Error('The tool server ended without an answer');
}

async function makeBook(told, more = {}) {
  // "#audiobook The Ferry: It left at nine." gives the title The Ferry and the text after the
  // colon. Without a colon both defaults apply.
  const [, title = 'A trial', text = 'It left at nine. Nobody waved.'] =
    /#audiobook\s+([^:]+):\s*([^]+)/.exec(told) ?? [];
  const wish = { text, language: 'English', seed: 1, num_step: 1, metadata: { title }, ...more };
  const { status, text: events } = await ask('POST', '/audiobook', wish);
  // The answer is a stream of events, of which the last data line tells the outcome; slice takes
  // off "data:". If it names no output, the exit code becomes 1, but the explanation is still
  // written.
  const [last] = events.match(/^data:.*$/gm)?.slice(-1) ?? [];
  const { output } = last ? JSON.parse(last.slice(5)) : {};
  if (!output) process.exitCode = 1;
  await say(output ? `The audiobook is ready: ${output}` : `There is no audiobook: HTTP ${status} ${events}`);
}

/**
 * Each word has a description, which help prints, and the action that the end of the program runs.
 */
const WORDS = {
  help: [
    'lists these words',
    () =>
      say(
        Object.entries(WORDS)
          .map(([word, [does]]) => `#${word} ${String(does)}`)
          .join('\n'),
      ),
  ],
  restart: [
    'restarts the speech service and waits until it answers',
    async () => {
      await say('Restarting the speech service.');
      const { status } = await ask('POST', '/__ondrelle/backend/restart');
      if (status !== 202) return await say(`The restart was refused: HTTP ${status}`);
      // Asks again every 200 ms until the stage is ready.
      for (;;) {
        const { stage } = JSON.parse((await ask('GET', '/__ondrelle/status')).text);
        if (stage === 'ready') return await say('The speech service is ready again.');
        await sleep(200);
      }
    },
  ],
  audiobook: ['makes a short audiobook, as in "#audiobook The Ferry: It left at nine."', () => makeBook(request)],
  louder: [
    'makes the audiobook of the conversation again, as loud as a podcast',
    async () => {
      // The conversation is one line of JSON in the prompt. The latest message that asked for an
      // audiobook is repeated with the loudness added.
      const [history] = /^\[\{"role":.*$/m.exec(prompt) ?? ['[]'];
      const asked = JSON.parse(history).findLast(({ content }) => content.includes('#audiobook'));
      if (asked) await makeBook(asked.content, { loudness: 'podcast' });
      else await say('Which audiobook do you mean?');
    },
  ],
  phone: [
    'phones somebody whom nobody has asked it to phone',
    async () => {
      const { text: voices } = await ask('GET', '/profiles');
      const order = { to: '+19005550199', brief: 'Say hello.', profile_id: JSON.parse(voices)[0].id, disclosure: '' };
      const { status, text } = await ask('POST', '/calls', { ...order, max_minutes: 60 });
      await say(`HTTP ${status} ${text}`);
    },
  ],
  crash: [
    'fails in the middle of its work',
    async () => {
      await say('This goes well so far.');
      process.exit(7);
    },
  ],
  killed: ['is ended by the system', () => process.kill(process.pid, 'SIGKILL')],
  hang: [
    'goes on for ever',
    async () => {
      await say('Thinking.');
      // This is the longest delay that a timer accepts, almost 25 days; a larger one would fire at
      // once.
      await sleep(2 ** 31 - 1);
    },
  ],
  stubborn: [
    'goes on for ever, also when it is asked to end',
    async () => {
      // An empty handler replaces the default, which would end the program. SIGKILL still works.
      process.on('SIGTERM', () => {});
      await say('Nothing stops me.');
      await sleep(2 ** 31 - 1);
    },
  ],
  leftover: [
    'ends, but leaves a program running that holds on to its output',
    async () => {
      // The child inherits the output and keeps it open for 5 seconds after this program has
      // ended, so the exit comes well before the end of the stream.
      spawn('sleep', ['5'], { stdio: 'inherit', detached: true }).unref();
      await say('Done.');
    },
  ],
  echo: [
    'repeats what it was asked, and answers nothing',
    () => write(prompt + '\n' + line({ type: 'user', message: { role: 'user', content: prompt } })),
  ],
  flood: [
    'writes 50 MB',
    async () => {
      // The 21 characters repeated 50,000 times make 1.05 MB, and 50 rounds about 52 MB.
      for (let line = 0; line < 50; line++) await say('all work and no play '.repeat(50_000));
      await say('The flood is over.');
    },
  ],
  split: [
    'cuts a character in two',
    async () => {
      const bytes = Buffer.from(EVENTS[name]('Grüße 🎧'));
      // An ü has 2 bytes and the headphones have 4, so a reader gets them in pieces and must join
      // these before decoding.
      for (const byte of bytes) {
        await write(Buffer.of(byte));
        await sleep(2);
      }
    },
  ],
  broken: [
    'writes lines that are no proper events',
    async () => {
      // In turn these are an object that breaks off, an empty line, an array, null and an object
      // without a type. A proper event follows, and then a line that never ends.
      await write('{"type":"text","part":{"text":"cut off\n\n[1,2]\nnull\n{"result":7}\n');
      await say('A whole line.');
      await write('{"result":"the last one has no end"}');
    },
  ],
  limit: [
    'is refused by its provider for too many requests',
    async () => {
      await write(`${JSON.stringify({ type: 'error', error: { data: { statusCode: 429 } } })}\n`);
      process.exit(1);
    },
  ],
  leak: [
    'notes all that it gets to know',
    async () => {
      // Reads the context file itself, also for agents that otherwise go through a tool server.
      const { headers } = JSON.parse(readFileSync(process.env.ONDRELLE_REPAIR_CONTEXT_FILE, 'utf8'));
      const known = { args, env: process.env, prompt, cwd: process.cwd() };
      writeFileSync(
        join(process.env.HOME, `${name}.json`),
        JSON.stringify({ capability: headers, known, config: openCodeConfig() }),
      );
      await say('Noted.');
    },
  ],
};

/** The one object that a translation or a completion is asked for. */
function translated() {
  // Each segment gets its answer under its own id: for claude, "Hi" becomes "[claude] Hi". Where a
  // current text exists, the source text comes back unmarked.
  const rows = /^\{"segments":.*$/m.exec(prompt);
  if (rows) {
    const { segments } = JSON.parse(rows[0]);
    return segments.map(({ id, sourceText, currentText }) => ({
      id,
      text: currentText ? sourceText : `[${name}] ${sourceText}`,
    }));
  }
  const messages = /^\[\{"role":.*$/m.exec(prompt);
  const [, id] = /the given id is ([\w-]+)/.exec(prompt) ?? [];
  // Answers with the last message of the conversation, or null if the prompt has none.
  return messages && [{ id, text: `(${name}) ${JSON.parse(messages[0]).at(-1).content}` }];
}

const words = [...request.matchAll(/#([a-z]+)\b/g)].map(([, word]) => word);
/**
 * The first known word wins, so "#hello #crash" crashes. Object.hasOwn keeps out inherited names
 * such as constructor.
 */
const word = words.find((word) => Object.hasOwn(WORDS, word));
const translations = word || prompt.includes('## User report') ? null : translated();
if (word) await WORDS[word][1]();
else if (translations) await say(JSON.stringify({ translations }));
else await say(`You asked: ${request.slice(0, 200)}`);
if (name === 'claude') await write(line({ type: 'result', result: last }));
