/**
 * Presents licences for two speech engines before they are turned on. Texts with the pockettts_
 * prefix belong to PocketTTS, while title, intro, footer, model_ and sdk_ without it belong to
 * Supertonic-3. The two footers must not be swapped: one says that nobody else is told of the
 * consent, the other that the download goes through Hugging Face, which sees account and
 * connection data. The model terms differ as well, since OpenRAIL-M limits harmful use and
 * CC-BY-4.0 asks for the makers to be named.
 */
export default {
  accept: 'Accept',
  accept_error: 'Your consent could not be saved: {{message}}',
  accepted_toast: 'Supertonic-3 licence accepted',
  footer:
    'When you accept, your consent is saved in Ondrelle’s settings on this computer. Nobody else is told. The model’s own terms and its download come next.',
  gate_desc:
    'Before the first download, create a free account there, share your contact details and accept the conditions.',
  gate_heading: 'Access on Hugging Face',
  intro: 'This engine has two licences. Read both before you turn it on.',
  model_desc: 'The model must not be used to do harm. The licence lists all limits.',
  model_heading: 'Model: OpenRAIL-M',
  pockettts_accepted_toast: 'PocketTTS conditions accepted',
  pockettts_footer:
    'When you accept, your consent is saved in Ondrelle’s settings on this computer. The model’s own terms and its download come next. The download goes through Hugging Face, which sees the usual data about your account and connection.',
  pockettts_intro:
    'This engine has two licences, and its model has conditions on Hugging Face. Read all of them before you turn it on.',
  pockettts_model_desc: 'The model may be used for paid work if you name its makers.',
  pockettts_model_heading: 'Model: CC-BY-4.0',
  pockettts_sdk_desc: 'The Python library (pocket-tts) may be used freely, also for paid work.',
  pockettts_title: 'PocketTTS licence',
  read_cc_by: 'Read CC-BY-4.0 licence',
  read_mit: 'Read MIT licence →',
  read_openrail: 'Read OpenRAIL-M licence →',
  review_access_conditions: 'Read access conditions',
  saving: 'Saving…',
  sdk_desc: 'The Python library (supertonic) may be used freely, also for paid work.',
  sdk_heading: 'Program: MIT',
  title: 'Supertonic-3 licence',
} as const;
