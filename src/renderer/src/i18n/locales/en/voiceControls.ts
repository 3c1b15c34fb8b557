/**
 * Labels the controls that shape a take, from noise removal to guidance. basics tells people that
 * an empty length is valid and leaves the rhythm natural.
 */
export default {
  advanced: 'Advanced',
  balance: 'Coarse to fine',
  basics: '1× is normal speed. Leave the length empty for a natural rhythm.',
  denoise: 'Remove noise from the clip',
  guidance: 'Guidance',
  hint: 'The defaults suit most voices. Guidance sets how strongly the instructions steer; the others change how the sound is built. Change one at a time.',
  order: 'Order variation',
  polish: 'Polish the take',
  timing: 'Refinement timing',
  variation: 'Sound variation',
} as const;
