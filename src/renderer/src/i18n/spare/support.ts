/**
 * Texts for sponsors and for the switch between support and licence. `sponsors_logo_aria` needs
 * `name`, because a logo alone tells a screen reader nothing.
 */
export default {
  sponsors_become_aria: 'Become a sponsor: opens an issue on GitHub, already filled in, in your browser',
  sponsors_logo_aria: 'Visit {{name}}, a sponsor of Ondrelle',
  sponsors_perk: 'The logos of sponsors stand in Ondrelle, in its README and on its website.',
  tab_license: 'Commercial licence',
  tab_support: 'Support',
  toggle_label: 'Support or commercial licence',
} as const;
