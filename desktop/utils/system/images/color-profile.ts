const HEADER_LENGTH = 18;
const MAX_PROFILE_BYTES = 0xffff + 2 - HEADER_LENGTH;

/** Says in which colours a JPEG was taken. Those of phones are stronger than usual and would look pale otherwise. */
export function addColorProfile(jpeg: Buffer, profile: Buffer | undefined): Buffer {
  if (!profile || profile.length > MAX_PROFILE_BYTES) return jpeg;
  const header = Buffer.alloc(HEADER_LENGTH);
  header.writeUInt16BE(0xffe2);
  header.writeUInt16BE(HEADER_LENGTH - 2 + profile.length, 2);
  // The name ends with a zero; then come the number of this part and the count of all.
  header.write('ICC_PROFILE', 4, 'latin1');
  header.fill(1, 16);
  const start = 2;
  return Buffer.concat([jpeg.subarray(0, start), header, profile, jpeg.subarray(start)]);
}
