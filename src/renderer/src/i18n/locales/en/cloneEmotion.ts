export default {
  afraid: 'Afraid',
  angry: 'Angry',
  calm: 'Calm',
  disgusted: 'Disgusted',
  happy: 'Happy',
  melancholic: 'Melancholic',
  off: 'Off',
  sad: 'Sad',
  surprised: 'Surprised',
  text: 'Text',
  title: 'Title',
  vector: 'Vector',
} as const;
