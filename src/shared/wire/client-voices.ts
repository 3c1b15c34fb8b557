/** By it the speech backend tells apart which outside tool is asking. */
export const CLIENT_ID_HEADER = 'X-Kestrane-Client-Id';

export const LONGEST_CLIENT_ID = 128;

/** An outside tool with the voice that was chosen for it. */
export interface ClientVoice {
  client_id: string;
  label: string | null;
  /** None stands for the default voice. */
  profile_id: string | null;
}
