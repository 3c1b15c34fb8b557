export default {
  accept: 'Accept',
  body: 'Body {{gpu}} {{quant}}',
  body_shared: 'Body shared {{gpu}} {{quant}}',
  decline: 'Decline',
  download: 'Download {{size}}',
  later: 'Later {{section}}',
  licence: 'Licence',
  licence_then_retry: 'Licence then retry',
  no_download: 'No download',
  switched: 'Switched {{gpu}}',
  switched_downloading: 'Switched downloading {{gpu}} {{quant}}',
  title: 'Title',
} as const;
