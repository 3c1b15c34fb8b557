/** What a program gets for the key of a speech backend. */
export interface Session {
  token: string;
  /** In seconds. */
  expires_in: number;
}

/** Opens one socket, for which a browser can send no credentials. */
export interface SocketTicket {
  ticket: string;
  expires_in: number;
}
