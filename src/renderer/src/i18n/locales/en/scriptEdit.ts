/**
 * Words the import of a document into the script and its replacement from the clipboard. Size and
 * length are separate limits: a file of 10 MB passes the first, yet is refused if it holds more
 * than a million characters. Both figures are written out here.
 */
export default {
  desktop_required: 'Word documents can only be imported in the window of Ondrelle, not in a browser.',
  import: 'Import text',
  import_failed: 'This file cannot be read. Choose a text document without a password, smaller than 16 MB.',
  invalid_size: 'This file is empty or larger than 16 MB.',
  invalid_text: 'This file holds no text, or more than a million characters. Import a longer text in parts.',
  paste_options: 'Paste options',
  replace: 'Replace script with clipboard',
  undo: 'Undo replace',
  undo_voice: 'Undo change of voice',
  unknown_encoding: 'The letters of this file cannot be made out. Save it as UTF-8 text, then import it again.',
  unsupported_file: 'This kind of file cannot be imported. Choose a TXT, Markdown, DOC, DOCX, PDF or EPUB file.',
} as const;
