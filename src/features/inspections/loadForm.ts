/**
 * Loads what a form opens on its way, each of which comes in a file of its own. A phone has them; a browser without a
 * network could not fetch them any more. Throws when one does not come.
 */
export const loadForm = () =>
  Promise.all([
    import('./pages/xunjian/xunjian.vue'),
    import('./pages/xunjian/xunjian_detail_child.vue'),
    import('./pages/xunjian/xunjian_result.vue'),
    import('./pages/xunjian/index.vue'),
    import('@/features/orders/pages/order/order_sign.vue'),
    import('@/ui/forms/DateSheet.vue'),
    import('@/ui/media/drawPhoto'),
    import('@/platform/ChoiceSheet.vue'),
    import('@capacitor/geolocation'),
    // What a browser would load only when it is first asked where it is.
    import('@capacitor/geolocation/dist/esm/web'),
    import('gcoord'),
    import('vant/es/image-preview'),
    import('vant/es/image-preview/style'),
  ])
