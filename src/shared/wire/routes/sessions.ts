/*
 * Turns the key of the service into a session, ends it again, and hands out tickets for sockets,
 * where a browser can't send credentials itself.
 */
import { oneOf, optional, text } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { Session, SocketTicket } from '../sessions.ts';

export const open = route('POST /api/auth/session', {
  summary: 'Sign in with the key of this service',
  json: { transport: optional(oneOf('bearer', 'cookie')) },
  gives: gives<Session>(),
});

export const close = route('DELETE /api/auth/session', { summary: 'Sign out', gives: gives<object>() });

/**
 * The path of the socket is required, so a page asks before it opens one.
 */
export const openSocket = route('POST /api/auth/ws-ticket', {
  summary: 'A ticket that opens one socket',
  json: { path: text },
  gives: gives<SocketTicket>(),
});
