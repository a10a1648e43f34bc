import { post, type CallOptions } from './operation'

/** The content service's store, for files of any kind. `key` is the file's name there. */
export const cmsUpload = post<{ file: File }, { url: string; key: string; fileName: string }>(
  'api/korvel/korvel/v1/cms/upload',
)

/** A stored picture, as records keep it. */
export interface VisitPhoto {
  url: string
  fileName: string
}

/** Where an area's photos go. */
export interface PhotoStore {
  /** Prints the watermark on the picture, and answers with the address of the stamped one. */
  visitUpload: (
    photo: { file: File; watermark: string },
    options?: CallOptions,
  ) => Promise<{ imgUrl: string }>
  visitUploadFile: (photo: { file: File }, options?: CallOptions) => Promise<{ trueImgUrl: string }>
}

const storeAt = (stamped: string, plain: string) => ({
  visitUpload: post<{ file: File; watermark?: string }, { imgUrl: string }>(stamped),
  visitUploadFile: post<{ file: File }, { trueImgUrl: string }>(plain),
})

export const photoStores = {
  sales: storeAt('api/customer/app/v1/visit/upload', 'api/customer/app/v1/visit/upload-file'),
  tenants: storeAt('api/tcustomer/app/v1/visit/upload', 'api/tcustomer/app/v1/visit/upload-file'),
  station: storeAt('api/4s/v1/base/upload', 'api/4s/v1/base/upload'),
}
