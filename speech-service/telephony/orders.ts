import { escapeUTF8 } from 'entities/escape';

/** What the provider is told to do with a call, in the language that it reads. */
const orders = (content: string) => `<?xml version="1.0" encoding="UTF-8"?><Response>${content}</Response>`;

/** The call lasts as long as the socket at this address: nothing comes after it. */
export const connectTo = (address: string) => orders(`<Connect><Stream url="${escapeUTF8(address)}"/></Connect>`);
export const refuseCaller = (reason: 'busy' | 'rejected') => orders(`<Reject reason="${reason}"/>`);
export const END_CALL = orders('<Hangup/>');
