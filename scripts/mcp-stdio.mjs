import { createInterface } from 'node:readline';

/**
 * For tools that only know how to talk to a program they have started: passes each of their messages on to the running
 * backend, and its answer back.
 */
const { KESTRANE_URL = 'http://127.0.0.1:3900', KESTRANE_CLIENT_ID, KESTRANE_API_KEY } = process.env;

const headers = {
  'content-type': 'application/json',
  accept: 'application/json, text/event-stream',
  ...(KESTRANE_CLIENT_ID && { 'x-kestrane-client-id': KESTRANE_CLIENT_ID }),
  ...(KESTRANE_API_KEY && { authorization: `Bearer ${KESTRANE_API_KEY}` }),
};

const idOf = (message) => {
  try {
    return JSON.parse(message).id;
  } catch {
    return null;
  }
};

async function pass(message) {
  const id = idOf(message);
  try {
    const answer = await fetch(`${KESTRANE_URL.replace(/\/+$/, '')}/mcp/`, { method: 'POST', headers, body: message });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`Ondrelle answered ${answer.status}: ${text}`);
    if (text) console.log(text);
  } catch (error) {
    const because = error.cause ? 'Ondrelle cannot be reached. Start it, and check KESTRANE_URL' : error.message;
    // Nobody waits for an answer to a notice.
    if (id !== undefined)
      console.log(JSON.stringify({ jsonrpc: '2.0', id, error: { code: -32603, message: because } }));
  }
}

createInterface({ input: process.stdin }).on('line', (line) => {
  if (line.trim()) void pass(line);
});
