import { once } from 'node:events';
import http from 'node:http';
import https from 'node:https';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';

/**
 * For tools that only know how to talk to a program they have started: passes each of their messages on to the running
 * backend, and its answer back.
 */
const { KESTRANE_URL = 'http://127.0.0.1:3900', KESTRANE_CLIENT_ID, KESTRANE_API_KEY } = process.env;

const address = `${KESTRANE_URL.replace(/\/+$/, '')}/mcp/`;

/** Anybody on the way could read a key that travels over an open line. */
const isSafe = /^(https:|http:\/\/(localhost|\[::1\]|127\.[\d.]+)(:\d+)?\/)/i.test(address);

const headers = {
  'content-type': 'application/json',
  accept: 'application/json, text/event-stream',
  // Headers are made of single bytes.
  ...(KESTRANE_CLIENT_ID && { 'x-kestrane-client-id': Buffer.from(KESTRANE_CLIENT_ID).toString('latin1') }),
  ...(KESTRANE_API_KEY && isSafe && { authorization: `Bearer ${KESTRANE_API_KEY}` }),
};

function read(line) {
  try {
    return JSON.parse(line);
  } catch {
    return { id: null };
  }
}

function reasonOf(status, words) {
  if (status === 401 && KESTRANE_API_KEY && !isSafe)
    return 'Ondrelle wants its key, which is only sent over https://. Put the backend behind it, and change KESTRANE_URL';
  return `Ondrelle answered ${status}: ${words}`;
}

/** Waits for as long as the work takes: `fetch` would hang up after five minutes without an answer, which ends the work. */
async function send(body, signal) {
  const { request } = /^https:/i.test(address) ? https : http;
  const asked = request(address, { method: 'POST', headers, agent: false, signal }).end(body);
  const [answer] = await once(asked, 'response');
  // From here on the answer itself tells of a failure.
  asked.on('error', () => {});
  return { status: answer.statusCode, words: await text(answer) };
}

const NOBODY_THERE = [
  'ECONNREFUSED',
  'ENOTFOUND',
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'ERR_INVALID_URL',
  'ERR_INVALID_PROTOCOL',
];

function whyLost({ code, message }) {
  if (NOBODY_THERE.includes(code)) return 'Ondrelle cannot be reached. Start it, and check KESTRANE_URL';
  return code ? `The connection to Ondrelle broke off: ${message}` : message;
}

/** The requests that are on their way, by their ids. */
const running = new Map();

async function pass(line) {
  const message = read(line);
  if (message?.method === 'notifications/cancelled') return running.get(message.params?.requestId)?.abort();
  // Nobody waits for an answer to a notice.
  const ids = [message].flat().flatMap((one) => (one?.id === undefined ? [] : [one.id]));
  const stop = new AbortController();
  for (const id of ids) running.set(id, stop);
  try {
    const { status, words } = await send(line, stop.signal);
    if (status >= 300) throw new Error(reasonOf(status, words));
    if (words) console.log(words);
  } catch (error) {
    if (stop.signal.aborted) return;
    for (const id of ids)
      console.log(JSON.stringify({ jsonrpc: '2.0', id, error: { code: -32603, message: whyLost(error) } }));
  } finally {
    for (const id of ids) running.delete(id);
  }
}

createInterface({ input: process.stdin }).on('line', (line) => {
  if (line.trim()) void pass(line);
});
