/** An outside tool that is to get a voice of its own. */
export interface PreparedClient {
  /** By which the backend knows it. */
  id: string;
  label: string;
}

let prepared: PreparedClient | null = null;

/** Hands a tool to the settings in which it gets its voice, for their next visit only. */
export const prepareClient = (client: PreparedClient | null): void => void (prepared = client);
export const preparedClient = (): PreparedClient | null => prepared;
