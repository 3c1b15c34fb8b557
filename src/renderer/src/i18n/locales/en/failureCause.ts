export default {
  bad_response: {
    fix1: 'Fix1',
    fix2: 'Fix2',
    title: 'Title',
  },
  busy: {
    fix1: 'Fix1',
    fix2: 'Fix2',
    title: 'Title',
  },
  details: 'Details',
  fixes: 'Fixes',
  model_missing: {
    fix1: 'Fix1',
    fix2: 'Fix2',
    title: 'Title',
  },
  timeout: {
    fix1: 'Fix1',
    fix2: 'Fix2',
    title: 'Title',
  },
  vram: {
    fix1: 'Fix1',
    fix2: 'Fix2',
    title: 'Title',
  },
} as const;
