/*
 * Opens the care guide once for each page set, chosen by the argument that UIDogInfoIntroduce
 * reads.
 */
namespace Gallery;

public sealed class UIDogInfoIntroduceSample : DogSample
{
    public void ShowWholeGuide() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.ALL);

    public void ShowTrainingGuide() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.TRAINING);
}
