import { createSolutionFile, getSolutionResult, type ReportParams } from '@/api/marketing/energyCalculation'
import { isRefusal } from '@/api/operation'
import { downloadFile, openFile, type LocalFile } from '@/device/localFiles'
import { useSubmit } from '@/kit/form/useSubmit'
import { usePolling } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { say, useErrorTip } from './common'

export type ReportLanguage = ReportParams['language']
export type FileType = 'PDF' | 'PPT'

/**
 * The reports of one result. A report is made once for each language, and downloaded once for each format. `title` becomes
 * the name of the file.
 */
export function useReport(result: Omit<ReportParams, 'language'>, title: string) {
  const addresses: Partial<Record<ReportLanguage, Record<FileType, string>>> = {}
  const downloaded: Record<string, LocalFile> = {}
  const { after, hasGone } = usePage()
  const { submit } = useSubmit()
  const { showErrorTip } = useErrorTip()

  let poll = async () => {}
  const polling = usePolling(() => poll(), 5000)

  async function create(params: ReportParams) {
    await createSolutionFile(params)
    return new Promise<Record<FileType, string>>((resolve, reject) => {
      poll = async () => {
        // Without a network, the server still writes the report.
        const answer = await getSolutionResult(params).catch(error => isRefusal(error) && reject(error))
        const [PPT, PDF] = answer ? (answer.fileUrl ?? []) : []
        if (PDF) resolve({ PPT, PDF })
      }
      polling.start()
    }).finally(polling.stop)
  }

  return (language: ReportLanguage, fileType: FileType) =>
    submit({
      loading: say('inDownloading'),
      async send() {
        const address = (addresses[language] ??= await create({ ...result, language }))[fileType]
        const name = `${title} ${language.slice(0, 2)}.${address.split('.').at(-1)}`
        if (!hasGone()) downloaded[address] ??= await downloadFile(decodeURIComponent(address), { name })
        if (hasGone()) return
        await after(0, () => openFile(downloaded[address])).catch(error => {
          delete downloaded[address] // the next tap downloads the file again
          throw error
        })
      },
      failed: () => showErrorTip(say('downloadingFail')),
    })
}
