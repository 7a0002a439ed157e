using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>A fish that the AI controls in place of a player. It neither attacks nor avoids its teammate.</summary>
public sealed class FishAIPlayer : FishAI
{
    private long teammateUid;

    /// <summary>Whether the fish is the teammate of this client's player.</summary>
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
