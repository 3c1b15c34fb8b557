/** A sound as it is to be sent: the first of these names that there is, or else its own. */
export const namedFile = (data: Blob, given: string | undefined, otherwise = 'recording.wav'): File =>
  new File([data], given || (data instanceof File && data.name) || otherwise, { type: data.type });
