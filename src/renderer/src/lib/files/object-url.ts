/** An address under which the page can load the bytes, or null when there are none or none can be made. */
export function createObjectUrl(blob: Blob | null | undefined): string | null {
  try {
    return blob ? URL.createObjectURL(blob) : null;
  } catch {
    return null;
  }
}

export function revokeObjectUrl(address: string | null | undefined): void {
  if (address) URL.revokeObjectURL(address);
}
