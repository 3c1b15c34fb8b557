/**
 * Labels the page with the API description, its copy action and the message for a url that does
 * not answer.
 */
export default {
  copied: 'Address copied',
  copy_failed: 'The address could not be copied. Select it and copy it yourself.',
  copy_url: 'Copy address',
  open_raw: 'Open as plain text',
  title: 'Ondrelle API',
  unreachable_body: '{{url}} does not answer. Check that the backend is running, then try again.',
  unreachable_title: 'The API description is not available',
} as const;
