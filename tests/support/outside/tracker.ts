/*
 * Serves a form for new issues on the loopback address, filled in from the query of the address
 * that was opened. Opening the form is what counts as filing: each opening adds to `reports`, the
 * same array that the caller holds, and the button submits nothing.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface FiledReport {
  title: string;
  labels: string;
  body: string;
}

/**
 * The ampersand has to go first; otherwise the `&lt;` made from `<` would become `&amp;lt;`.
 */
const escape = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

const form = ({ title, labels, body }: FiledReport) => `<!doctype html><html lang="en">
<meta name="viewport" content="width=device-width"><title>New issue</title>
<style>body{font:16px system-ui;max-width:60rem;margin:2rem auto;display:grid;gap:1rem}textarea{height:60vh;font:13px monospace}</style>
<h1>New issue</h1><input aria-label="Title" value="${escape(title)}"><p>Labels: ${escape(labels)}</p>
<textarea aria-label="Text">${escape(body)}</textarea><button>Submit</button></html>`;

/** The public repository of the code, on this machine: its issue tracker shows a new report as it was filled in. */
export async function startTracker() {
  const reports: FiledReport[] = [];
  const server = createServer(({ url = '/' }, response) => {
    const { pathname, searchParams } = new URL(url, 'http://tracker');
    // The header for all origins lets a page that was loaded from elsewhere read these facts with
    // `fetch`.
    if (pathname === '/facts')
      return void response
        .setHeader('access-control-allow-origin', '*')
        .setHeader('content-type', 'application/json')
        .end('{"stargazers_count":1234}');
    response.setHeader('content-type', 'text/html; charset=utf-8');
    // Other paths get a page titled with the path itself, still with status 200.
    if (pathname !== '/issues/new') return void response.end(`<!doctype html><title>${escape(pathname)}</title>`);
    const field = (name: string) => searchParams.get(name) ?? '';
    const report = { title: field('title'), labels: field('labels'), body: field('body') };
    // Kept before the answer goes out, so whoever sees the form finds its report here.
    reports.push(report);
    response.end(form(report));
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const home = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { repository: { home, facts: `${home}/facts` }, reports, close: () => void server.close() };
}
