/**
 * Words the offer to move speech from the processor to the graphics card. body_shared replaces
 * body when the card shares memory with the system. {{size}} is a bare number of megabytes: 900
 * gives "900 MB to download, once". switched speaks of now, switched_downloading of the time after
 * the download, so the latter does not claim a change that has not happened yet.
 */
export default {
  accept: 'Use graphics card',
  body: 'Ondrelle found {{gpu}}. The Kestrane GGUF engine can run the {{quant}} model on it through Vulkan, instead of on the processor.',
  body_shared:
    'Ondrelle found {{gpu}}, which shares memory with the system. The Kestrane GGUF engine can run the {{quant}} model on it through Vulkan, instead of on the processor.',
  decline: 'Not now',
  download: '{{size}} MB to download, once',
  later: 'You can change this later under Settings → Performance → {{section}}.',
  licence: 'This model is for non-commercial use only. You are asked to accept its licence first.',
  licence_then_retry: 'Accept the licence first, then choose the graphics card again.',
  no_download: 'Nothing to download',
  switched: 'Speech is now made on {{gpu}}',
  switched_downloading: 'Speech will be made on {{gpu}} once {{quant}} has been downloaded',
  title: 'Use the graphics card for faster speech?',
} as const;
