export default {
  channels_label: 'Channels label',
  community_cta: 'Community cta',
  email: 'Email',
  feature_cta: 'Feature cta',
  follow_cta: 'Follow cta',
  security_cta: 'Security cta',
  website: 'Website',
} as const;
