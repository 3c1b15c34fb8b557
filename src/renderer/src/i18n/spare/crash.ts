/**
 * Tells people that the backend ended, in two degrees. The plain texts speak of an unexpected end
 * and need exit as well as ago; those ending in _unclean take ago alone and allow for harmless
 * causes such as sleep. ago is a bare span, since the word itself follows in the text: 5 minutes
 * reads 5 minutes ago.
 */
export default {
  details_intro:
    'The backend ended unexpectedly {{ago}} ago ({{exit}}). Its last error messages are below. A report helps to mend this.',
  details_intro_unclean:
    'The last time, {{ago}} ago, the backend was not shut down properly. This need not be a crash: sleep, a forced quit or a stopped virtual machine look the same. If everything works now, there is nothing to do.',
  details_title: 'Details of the backend crash',
  dismiss: 'Dismiss',
  notice: 'The speech backend crashed {{ago}} ago ({{exit}}). It is starting again by itself.',
  notice_unclean:
    'The last session ended {{ago}} ago without a proper shutdown. This is often harmless: the computer went to sleep, Ondrelle was forced to quit, or a virtual machine or container was stopped.',
  report_needs_log:
    'There are no error messages about this, so a report would be empty. If something is wrong, copy the last lines under Settings → Logs → Backend into a new issue.',
  stderr_title: 'Last error messages (stderr)',
} as const;
