namespace Client;

/// <summary>What a couple's ceremony and its wishes do to those who make them.</summary>
public abstract partial class Player
{
    private const float WishTime = 3;
    private const int CircleTime = 10000;

    /// <summary>Stands before the wishing tree, to become somebody's partner.</summary>
    public bool IsInCpFlow
    {
        get => OwnFacility == FacilityType.TbecomeCouple;
        set => OwnFacility = value ? FacilityType.TbecomeCouple : IsInCpFlow ? FacilityType.Tidle : OwnFacility;
    }

    /// <summary>Laughs at whoever stands at their right, or with less than nothing at their left; with 0 at nobody any more.</summary>
    internal void TurnToPartner(float side)
    {
        PlayBoolAnim("LaughRight", side > 0);
        PlayBoolAnim("LaughLeft", side < 0);
    }

    /// <summary>The player's wish flies up to the tree.</summary>
    public void PlayTakeWishingEffect(SceneObject wishingTree, Vector3 target)
    {
        var head = GetAvatarHeadObj()?.Transform.Position ?? Transform.Position + new Vector3(0, GetPlayerHeight(), 0);
        WishingEffect.CreateEffect(wishingTree).Play(head, target, WishTime);
        if (avatarFootObj is { } foot
            && ResourceManager.Instance.LoadSceneObject(
                "Assets/Art_Demo/Environment/RomanticPark/Effects/Prefabs/MagicCircleCP.prefab") is { } circle)
        {
            circle.SetParent(foot);
            circle.Transform.ResetLocal();
            circle.DestroyAfter(CircleTime);
        }
        SoundManager.Instance.PlayEffectMusic(
            "Assets/Art_Demo/Effects/Sound/Gift_luminescence.WAV", volume: 0.5f, range: 15, position: Transform.Position);
        // Level: the wish stays in the picture all the way up, and so does the camera afterwards.
        if (isSelf) CameraController.Instance?.WatchWishEffect(wishingTree.Transform.Position, 0.5f);
    }
}
