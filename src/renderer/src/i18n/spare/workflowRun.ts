/**
 * Tells that cancelled work can go on, by the name of the button.
 */
export default {
  hint: 'Steps are saved on this computer. If you cancel or leave, you can go on later with “Retry”.',
} as const;
