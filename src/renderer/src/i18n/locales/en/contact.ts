/**
 * Labels the ways to reach the project, with security problems pointed to a private route.
 */
export default {
  channels_label: 'Get in touch',
  community_cta: 'Join us on Discord',
  email: 'Email',
  feature_cta: 'Suggest something on GitHub',
  follow_cta: 'Follow us on X',
  security_cta: 'Report a security problem privately',
  website: 'Website',
} as const;
