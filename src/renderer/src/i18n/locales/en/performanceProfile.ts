/**
 * Names the steps between speed and quality and says which engines they reach. tier is inserted as
 * given, so it must be a readable name: Fast gives “Fast is in use”.
 */
export default {
  applied: '{{tier}} is in use',
  auto: 'Auto',
  autoHint: 'Picks what suits this computer best.',
  balanced: 'Balanced',
  fast: 'Fast',
  hint: 'Applies to: {{families}}. Engines without this choice keep their own settings.',
  max: 'Maximum',
  noTarget: 'The selected engine has no choice of speed and quality.',
  quality: 'Quality',
  requiresEngine: 'Install and select {{engine}} to choose between speed and quality.',
  title: 'Speed and quality',
} as const;
