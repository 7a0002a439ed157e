using Owner = DefProto.FishIO.Types.OwnerType;

namespace Client;

/// <summary>The state in which a fish swims towards its prey, the small wild fish.</summary>
public sealed class FishAITargetState(FishAI fish) : FishAIWanderState(fish)
{
    public override void OnEnter(object? arg)
    {
        if (Fish.fishData.PlayerType == Owner.Pnpc)
        {
            Fish.TransitionTo(FishAIStateType.Random);
            return;
        }
        timer = Fish.GetActionKeepDuration(FishAIStateType.Target);
        Steer(Fish.DeterminePredatorDirection());
    }
}
