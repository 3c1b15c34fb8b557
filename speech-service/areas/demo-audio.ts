/*
 * Serves a spoken sample of the demo voice from the folder of voices. The first request has the
 * sample spoken into that folder, and later requests get the file that is already there.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { file } from '../http/reply.ts';
import { route } from '../http/route.ts';
import { voiceOfProfile } from '../speech/sample.ts';
import { speakInAdvance } from '../speech/studio.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { DEMO_ID } from '../state/voices.ts';

const TEXT = 'This is the demo voice. Choose a voice of your own, and it will say whatever you write.';

export const demoAudio = [
  route('GET /demo_audio/demo_clone_output.wav', 'What a take in the demo voice sounds like', async (call) => {
    const { voices } = call.service;
    const path = join(voices.folder, 'demo-take.wav');
    if (!existsSync(path)) {
      const demo = voices.find(DEMO_ID);
      // Without a demo profile, a designed voice speaks, so the route can answer either way.
      const voice = demo ? voiceOfProfile(demo) : designVoice('female', 1);
      await speakInAdvance(call.service, { text: TEXT, language: 'English', voice }, path, call.signal);
    }
    return file(path, 'audio/wav');
  }),
];
