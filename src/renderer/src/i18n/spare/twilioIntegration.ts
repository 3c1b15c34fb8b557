/**
 * A label for a test call, and the reason when none is possible.
 */
export default {
  callMe: 'Call me to test',
  callMeSoon: 'Test calls need the Calls page, which this version does not have.',
} as const;
