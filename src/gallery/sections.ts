/*
 * Describes the gallery's sections as data, so that a new section needs only an entry here and its
 * component. Each entry holds a function instead of a component: the import starts when `load` is
 * called, and a section that nobody opens is not loaded. Calling `load` again yields the same
 * module.
 */
import type { Component } from 'vue';

interface GallerySection {
  /** Part of the address: `gallery.html?section=<id>`. */
  id: string;
  title: string;
  /** The component receives the property `isDark`. */
  load: () => Promise<{ default: Component }>;
}

/** One line for each section, grouped by module. */
export const sections: readonly GallerySection[] = [
  { id: 'components', title: 'Components', load: () => import('./ui/ComponentsSection.vue') },
  { id: 'icons', title: 'Icons and colors', load: () => import('./ui/IconsSection.vue') },
  { id: 'toolkit', title: 'Toolkit', load: () => import('./ui/ToolkitSection.vue') },
  { id: 'frame', title: 'Page and rail', load: () => import('./ui/FrameSection.vue') },
  { id: 'lines', title: 'Line charts', load: () => import('./charts/LineSection.vue') },
  { id: 'history', title: 'History charts', load: () => import('./charts/HistorySection.vue') },
  { id: 'spectrum', title: 'Spectrum dashboard', load: () => import('./charts/SpectrumSection.vue') },
  {
    id: 'current-profile',
    title: 'Current-profile dashboard',
    // The path is written out in each entry, not built from the id, because a bundler can only
    // find and split off modules whose paths it can read.
    load: () => import('./charts/CurrentProfileSection.vue'),
  },
  {
    id: 'calibration',
    title: 'Calibration charts',
    load: () => import('./charts/CalibrationSection.vue'),
  },
  {
    id: 'navigation',
    title: 'Navigation history',
    load: () => import('./charts/NavigationSection.vue'),
  },
  { id: 'models', title: 'Models', load: () => import('./charts/ModelSection.vue') },
  { id: 'kit', title: 'Chart kit', load: () => import('./charts/KitSection.vue') },
];
