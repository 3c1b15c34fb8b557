/**
 * Texts for recommended models and the space they take. The unit stands in the text, so sizes come
 * as bare numbers. `reco_low_disk` adds up only if `total` is `need` plus `headroom`: 12 GB to
 * download and 5 GB to spare make 17 GB, too much for 15 GB free.
 */
export default {
  all_size: 'All ~{{size}} GB',
  download_all_remaining_title: 'Download all recommended models that are still missing',
  reco_disk_free: '{{free}} GB free on the disk for models',
  reco_for: 'Recommended for {{device}}',
  reco_install_one: 'Install {{label}}',
  reco_installed_for: 'The pack recommended for {{device}} is installed',
  reco_low_disk:
    'There is not enough space for the whole pack. It needs {{total}} GB ({{need}} GB to download and {{headroom}} GB to spare), but only {{free}} GB is free. Install only the required models, or free some space first.',
  recommended_installed: 'The recommended models are installed',
  req_tag: 'req',
  required_size: 'Required ~{{size}} GB',
} as const;
