import { Dialog } from 'quasar';
import { loadReleaseLogText, useAppStore } from '../../../app';
import { appSettings, openExternalLink } from '../../../core';
import ReleaseLogDialog from './ReleaseLogDialog.vue';

/** Once it has been closed, this version's release log counts as seen. */
export async function showReleaseLog(): Promise<void> {
  const { swVersion, acknowledgeLatestReleaseLog } = useAppStore();
  Dialog.create({
    component: ReleaseLogDialog,
    componentProps: {
      isNewVersion: true,
      appName: appSettings.appTitle,
      swVersion,
      markdownText: await loadReleaseLogText(),
      onSupportLinkClicked: () => openExternalLink(appSettings.supportCenterUrl),
    },
  }).onDismiss(acknowledgeLatestReleaseLog);
}
