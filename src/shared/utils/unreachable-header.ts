/** On the host's own answer when no backend could be reached: it must not pass for a word of the backend. */
export const UNREACHABLE_HEADER = 'x-ondrelle-unreachable';
