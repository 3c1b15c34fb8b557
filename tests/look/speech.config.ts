import { mergeConfig } from 'vite';
import speech from '../../vite.speech.config.ts';
import { oneLanguage, outDir } from './one-language.ts';

export default mergeConfig(speech, {
  plugins: [oneLanguage(/\/speech-service\/texts\.ts$/, './texts', 'speech.json')],
  build: { outDir: outDir('speech') },
});
