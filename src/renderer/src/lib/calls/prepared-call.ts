/** What a step of a workflow says of the call that it stands for. */
export interface PreparedCall {
  to: string;
  brief: string;
}

let prepared: PreparedCall | null = null;

/** Hands a call to the page for calls, for its next visit only. */
export const prepareCall = (call: PreparedCall | null): void => void (prepared = call);
export const preparedCall = (): PreparedCall | null => prepared;
