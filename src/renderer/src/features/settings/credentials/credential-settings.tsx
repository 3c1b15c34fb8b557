/*
 * Stacks the hub token above the translation credentials and passes nothing to either.
 */
import { HuggingFaceToken } from './hugging-face-token.tsx';
import { TranslationCredentials } from './translation-credentials.tsx';

export const CredentialSettings = () => (
  <>
    <HuggingFaceToken />
    <TranslationCredentials />
  </>
);
