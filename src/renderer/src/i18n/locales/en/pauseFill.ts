export default {
  env_pinned: 'Env pinned {{env}}',
  room_tone: 'Room tone',
  room_tone_note: 'Room tone note',
  title: 'Title',
} as const;
