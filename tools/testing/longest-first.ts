import { BaseSequencer, type TestSpecification } from 'vitest/node'

const longest = ['/tools/tour/', '.walk.test.']

/** What takes minutes begins first and the quick files fill the gaps, so that all workers end at about the same time. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    return (await super.sort(files)).sort((a, b) => weightOf(b) - weightOf(a))
  }
}

const weightOf = ({ moduleId }: TestSpecification) =>
  longest.filter((part) => moduleId.includes(part)).length
