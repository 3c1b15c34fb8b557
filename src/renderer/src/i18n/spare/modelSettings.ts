/**
 * Texts for finding and checking a model on the own disk. The five `localModelValidation` texts
 * give one reason each why a folder can't be used. With a `limit` of 200, the notice reads
 * “stopped after 200 finds”.
 */
export default {
  localModelDiscover: 'Find models',
  localModelDiscoveryLimited: 'The search stopped after {{limit}} finds. Choose a smaller folder to see more.',
  localModelValidationIncompatibleArchitecture: 'This model does not fit the chosen engine.',
  localModelValidationInvalidFiles: 'The folder holds files that are damaged or not supported.',
  localModelValidationInvalidMetadata: 'The model’s description is missing or damaged.',
  localModelValidationMissingAssets: 'Some files that the model needs are missing.',
  localModelValidationNoLocalModel: 'No folder with a local model is chosen.',
} as const;
