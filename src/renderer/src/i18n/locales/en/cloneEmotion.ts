/**
 * Names the emotions and the ways to set them: none, described or mixed.
 */
export default {
  afraid: 'Fear',
  angry: 'Anger',
  calm: 'Calm',
  disgusted: 'Disgust',
  happy: 'Joy',
  melancholic: 'Melancholy',
  off: 'None',
  sad: 'Sadness',
  surprised: 'Surprise',
  text: 'Describe',
  title: 'Emotion',
  vector: 'Mix',
} as const;
