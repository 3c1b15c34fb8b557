/**
 * Asks for consent to usage figures; desc promises that they start switched off.
 */
export default {
  desc: 'Anonymous figures about how you use Ondrelle, without anything that you say or write. They help to mend faults sooner. This is optional, and off until you turn it on.',
  step_label: 'Help improve Ondrelle',
} as const;
