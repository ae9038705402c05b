/** Stands for a secret, whatever its length. */
export const SECRET_MASK = '********';
