declare module 'mat-for-js' {
  export function read(bytes: ArrayBuffer): {
    header: string;
    data: Record<string, Record<string, string | unknown[]>>;
  };
}
