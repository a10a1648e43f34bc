import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { samples } from '@/gallery/samples'
import { photos } from '@/gallery/photos'

export default samples(PhotoGrid, {
  empty: { props: { title: '现场照片', required: true, photos: [], limit: 3 } },
  filled: { props: { title: '现场照片', required: true, photos: photos(2), limit: 9 } },
  full: { props: { title: '现场照片', photos: photos(3), limit: 3 } },
  'read-only': { props: { title: '现场照片', photos: photos(5), canEdit: false } },
  'with watermark': { props: { title: '现场照片', photos: [], limit: 3, watermark: true } },
  'camera and album': { props: { title: '照片', photos: [], sources: ['camera', 'album'], several: true } },
  'single slot': { props: { title: '车头照片', photos: [], limit: 1 } },
  video: {
    props: {
      title: '故障视频',
      photos: [{ url: '/files/1.mp4' }],
      videoSeconds: 180,
      sources: ['camera', 'album'],
    },
  },
  documents: {
    props: {
      title: '上传附件',
      documents: '.pdf,.docx,.xlsx,.png',
      several: true,
      photos: [{ url: '/files/1.pdf', fileName: '年度采购框架合同（含补充协议）.pdf' }, ...photos(1)],
    },
  },
  'stored ones stay': { props: { title: '现场照片', photos: photos(2), canDelete: false } },
  'tells its limit': { props: { title: '现场照片', photos: photos(2), limit: 2, tellsLimit: true } },
  'all or nothing': {
    props: { title: '凭证', photos: [], sources: ['album'], several: true, ifFailed: 'dropAll' },
  },
  'skips what it refuses': {
    props: {
      title: 'PNG 图片',
      photos: [],
      sources: ['album'],
      several: true,
      accepts: (file: File) => file.type === 'image/png',
      ifRefused: 'skip',
      texts: { refused: '仅支持 PNG 图片' },
    },
  },
  'own texts': {
    props: { title: '现场照片', photos: photos(2), texts: { uploading: '上传中', removed: '删除成功' } },
  },
  'without a tile to add': { props: { title: '现场照片', photos: photos(1), addTile: false } },
})
