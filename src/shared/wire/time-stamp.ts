/** Seconds since the epoch, milliseconds from 10^12 on, or ISO text, which counts as UTC when it names no zone. */
export type TimeStamp = number | string;
