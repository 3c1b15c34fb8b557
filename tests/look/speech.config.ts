/*
 * Extends the speech build with the onlyLanguages plugin and an output folder of its own.
 */
import { mergeConfig } from 'vite';
import speech from '../../vite.speech.config.ts';
import { onlyLanguages, outDir } from './catalogues.ts';

export default mergeConfig(speech, {
  plugins: [onlyLanguages(/\/speech-service\/texts\.ts$/, './texts', 'speech.json')],
  build: { outDir: outDir('speech') },
});
