export default {
  advanced: 'Advanced',
  balance: 'Balance',
  basics: 'Basics',
  denoise: 'Denoise',
  guidance: 'Guidance',
  hint: 'Hint',
  order: 'Order',
  polish: 'Polish',
  timing: 'Timing',
  variation: 'Variation',
} as const;
