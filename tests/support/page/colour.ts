type Rgb = [red: number, green: number, blue: number];

const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
const probe = document.createElement('i');

/** What the eye gets: a colour or style variable laid over opaque ones, as sRGB from 0 to 255. */
export function seen(...layers: string[]): Rgb {
  document.body.append(probe);
  canvas.clearRect(0, 0, 1, 1);
  for (const layer of layers) {
    probe.style.color = layer.startsWith('--') ? `var(${layer})` : layer;
    canvas.fillStyle = getComputedStyle(probe).color;
    canvas.fillRect(0, 0, 1, 1);
  }
  probe.remove();
  const [red = 0, green = 0, blue = 0] = canvas.getImageData(0, 0, 1, 1).data;
  return [red, green, blue];
}

function luminance(colour: Rgb): number {
  const [red = 0, green = 0, blue = 0] = colour.map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** How far two colours stand apart, from 1 to 21. */
export function contrast(front: string, ...grounds: string[]): number {
  const [one, other] = [luminance(seen(...grounds, front)), luminance(seen(...grounds))];
  return (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);
}
