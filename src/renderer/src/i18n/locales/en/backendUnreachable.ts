/**
 * Explains why the backend cannot be reached, with one message per kind of setup. contact_never
 * and contact_recent are whole sentences that fit the {{contact}} slot of desktop, dev and server,
 * so they must keep their own full stop. misrouted has no such slot, because there a server did
 * answer, just the wrong one, and it names that {{url}} instead.
 */
export default {
  contact_never: 'It has not answered at all this session — it may never have started.',
  contact_recent:
    'It was answering {{ago}} ago and then stopped responding, and no crash was recorded — so it may still be alive but wedged on a heavy job that is holding the engine.',
  desktop:
    'Can\'t reach the local Ondrelle backend. {{contact}} Open the crash notice if one appeared, or Settings → Logs → Backend for the last thing it logged — "{{retry}}" restarts it, and "{{cleanRetry}}" rebuilds its environment if it will not come back.',
  dev: 'Can’t reach the development backend. {{contact}} It starts again with every change of its source: look at the terminal where you started it, and at the backend’s log file in the data folder.',
  misrouted:
    'The server answering {{url}} is not an Ondrelle backend — it returned its own 404 page. API requests are landing on the wrong host: check the Backend URL in Settings → Sharing, or, if a reverse proxy serves this UI, its route for API paths.',
  server:
    "Can't reach the Ondrelle backend server. {{contact}} Check the server logs for the cause (e.g. `docker logs <container>` or `journalctl`) — and note that if Docker serves this page, the page itself can go down with the backend.",
} as const;
