namespace Client;

/// <summary>The animations of players who become a couple or make a wish.</summary>
public abstract partial class Player
{
    private const float WishTime = 3;
    private const int CircleTime = 10000;

    /// <summary>Whether the player is becoming someone's partner in a ceremony.</summary>
    public bool IsInCpFlow
    {
        get => OwnFacility == FacilityType.TbecomeCouple;
        set => OwnFacility = value ? FacilityType.TbecomeCouple : IsInCpFlow ? FacilityType.Tidle : OwnFacility;
    }

    /// <summary>Makes the player look at their partner and laugh.</summary>
    /// <param name="side">Positive if the partner is on the right, negative if they are on the left, and 0 to stop.</param>
    internal void SetLaughDirection(float side)
    {
        PlayBoolAnim("LaughRight", side > 0);
        PlayBoolAnim("LaughLeft", side < 0);
    }

    /// <summary>Shows the player's wish as it flies up to the wishing tree.</summary>
    public void PlayTakeWishingEffect(SceneObject wishingTree, Vector3 target)
    {
        var head = GetAvatarHeadObj()?.Transform.Position ?? Transform.Position + new Vector3(0, GetPlayerHeight(), 0);
        WishingEffect.CreateEffect(wishingTree).Play(head, target, WishTime);
        if (avatarFootObj is { } foot
            && ResourceManager.Instance.LoadSceneObject(
                "Assets/Art_Demo/Environment/RomanticPark/Effects/Prefabs/MagicCircleCP.prefab") is { } circle)
        {
            circle.SetParent(foot);
            circle.Transform.ResetLocalTransform();
            circle.DestroyAfter(CircleTime);
        }
        SoundManager.Instance.PlayEffectMusic(
            "Assets/Art_Demo/Effects/Sound/Gift_luminescence.WAV", volume: 0.5f, range: 15, position: Transform.Position);
        // Look at the foot of the tree, so that the camera stays level and shows the wish all the way up.
        if (isSelf) CameraController.Instance?.WatchWishEffect(wishingTree.Transform.Position, 0.5f);
    }
}
