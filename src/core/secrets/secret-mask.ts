/** Stands for a secret, whatever its length. */
export const secretMask = '********';
