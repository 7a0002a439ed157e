using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>A fish that plays in somebody's place, and knows its teammate.</summary>
public sealed class FishAIPlayer : FishAI
{
    private long teammateUid;

    /// <summary>It swims for the player's own team.</summary>
    public bool IsTeamMate => fishData.PlayerId == FormTeamDataManager.Instance.PartnerUid;

    private protected override bool CanTurbo => true;

    public override void Init(Fish data)
    {
        base.Init(data);
        teammateUid = subGame.GetTeammate(fishData.PlayerId)?.Uid ?? 0;
    }

    public override bool CanAttackTargetFish(FishBase otherFish) => !IsTeammate(otherFish) && base.CanAttackTargetFish(otherFish);

    public override bool NeedEscapeTargetFish(FishBase otherFish) => !IsTeammate(otherFish) && base.NeedEscapeTargetFish(otherFish);

    private bool IsTeammate(FishBase fish) => teammateUid != 0 && fish.fishData.PlayerId == teammateUid;
}
