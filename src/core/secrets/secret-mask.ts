/** Shown instead of a secret of any length. */
export const SECRET_MASK = '********';
