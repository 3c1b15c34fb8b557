const FIRST_MILLISECONDS = 1e12;

/** Some backends tell a time in seconds, others in milliseconds. */
export const millisecondsOf = (time: number): number => (time < FIRST_MILLISECONDS ? time * 1000 : time);
