/**
 * Carries the text of the guided demos for cloning, dictation, dubbing and a first voice.
 * clone_prompt and first_words are scripts to be spoken, not labels, and they state how their
 * voice was made: from a three-second clip in one, from a short description in the other. Swapping
 * them, or changing the demo clip's length, would make the voice say something untrue. The
 * dictation_status texts separate a working shortcut, an untested one and one that is not set up.
 */
export default {
  aria_replay: 'Replay “{{label}}” through speech to text',
  clone_coachmark: 'This is a guided demo. Generate these words, or write your own.',
  clone_prompt:
    'Hello, and welcome. A moment ago this voice was a three-second clip. Now it can say anything you write.',
  dictation_lede:
    'Press the shortcut and read one of these samples aloud, or press Replay to transcribe a recording that comes with Ondrelle.',
  dictation_replay: 'Replay',
  dictation_status_ok: 'The shortcut works on this computer',
  dictation_status_pending: 'Press the shortcut once to test it',
  dictation_status_warn: 'The shortcut is not set up',
  dictation_title: 'Dictation',
  dictation_transcribing: 'Transcribing…',
  dubbed_tag: 'Dubbed',
  dubbing_cta: 'Dub your own video →',
  dubbing_dismiss: 'Close demo',
  dubbing_loading: 'Loading demo…',
  dubbing_picker: 'Try another language',
  dubbing_sync: 'Keep both players in step',
  dubbing_title: 'Hear a dub',
  first_take: 'A first voice greets you: press Play',
  first_words:
    'Hello, and welcome. This voice is new: it was made from a short description. Now it can say anything you write.',
  hear_demo: 'Hear demo',
  original_tag: 'Original',
  prerendered_chip:
    'The demo voice has only its ready-made sample. Install a text-to-speech engine to speak your own text.',
  preset_use: 'Use this voice',
  script_conversational: 'Everyday speech',
  script_french: 'French',
  script_technical: 'Technical terms',
  stop_demo: 'Stop demo',
} as const;
