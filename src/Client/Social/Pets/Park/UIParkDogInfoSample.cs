/*
 * Opens the park dog window with a fixed SCPetInfo, whose two owner names are enough to fill both
 * name texts.
 */
namespace Gallery;

public sealed class UIParkDogInfoSample : DogSample
{
    public void ShowWindow()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(
            UIDef.UIParkDogInfo,
            args: new DefProto.SCPetInfo
            {
                PlayerId = 2, OwnerName = { "星星", "小岛" }, PetId = 3, BornTimestamp = 1, RelationLevel = 5, MaxRelationLevel = 6
            });
    }
}
