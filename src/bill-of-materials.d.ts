declare module 'virtual:bill-of-materials' {
  /** Made by the build: the packages that ship with the application, as a CycloneDX document. */
  const softwareBillOfMaterials: object;
  export default softwareBillOfMaterials;
}
