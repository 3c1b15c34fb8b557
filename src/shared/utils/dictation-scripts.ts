import { phrase } from './phrase.ts';

/** What is spoken in the sample dictations that come with the speech backend. */
export const DICTATION_SCRIPTS = [
  {
    id: 'en_conversational',
    labelKey: 'demo.script_conversational',
    language: 'en',
    text: phrase('Can you set up a meeting with Amadi on Thursday at ten, and remind me to bring the drawings?'),
    wav: 'en_conversational.wav',
  },
  {
    id: 'en_technical',
    labelKey: 'demo.script_technical',
    language: 'en',
    text: phrase('Open the config file in the build folder and change the port to 8080 before you restart the server.'),
    wav: 'en_technical.wav',
  },
  {
    id: 'fr_reservation',
    labelKey: 'demo.script_french',
    language: 'fr',
    text: 'Bonjour, je voudrais réserver une table pour quatre personnes samedi soir à huit heures.',
    wav: 'fr_reservation.wav',
  },
] as const;
