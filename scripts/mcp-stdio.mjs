import { createInterface } from 'node:readline';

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

function reasonOf(status, text) {
  if (status === 401 && KESTRANE_API_KEY && !isSafe)
    return 'Ondrelle wants its key, which is only sent over https://. Put the backend behind it, and change KESTRANE_URL';
  return `Ondrelle answered ${status}: ${text}`;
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
    const answer = await fetch(address, { method: 'POST', headers, body: line, signal: stop.signal });
    const text = await answer.text();
    if (!answer.ok) throw new Error(reasonOf(answer.status, text));
    if (text) console.log(text);
  } catch (error) {
    if (stop.signal.aborted) return;
    const because = error.cause ? 'Ondrelle cannot be reached. Start it, and check KESTRANE_URL' : error.message;
    for (const id of ids)
      console.log(JSON.stringify({ jsonrpc: '2.0', id, error: { code: -32603, message: because } }));
  } finally {
    for (const id of ids) running.delete(id);
  }
}

createInterface({ input: process.stdin }).on('line', (line) => {
  if (line.trim()) void pass(line);
});
