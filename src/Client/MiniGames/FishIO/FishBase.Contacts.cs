namespace Client;

/// <summary>Reports to the server what a fish touches with its weapon or body. Only the client that controls the fish does this.</summary>
public abstract partial class FishBase
{
    private const string BodyTag = "FishBody";
    private const string PickableTag = "FishPickable";

    private void HandleWeaponCollide(Collider other)
    {
        if (!IsExist || !ControlBySelf() || other.Object.Tag != BodyTag || other.Object.GetAbove<FishBase>() is not { } met || met == this)
            return;
        GameService.Instance.FishIOHit(fishData.Id, met.fishData.Id, _ => OnKillFish());
    }

    private void HandleBodyCollide(Collider other)
    {
        if (!IsExist
            || !ControlBySelf()
            || other.Object.Tag != PickableTag
            || other.Object.GetAbove<Pickable>() is not { CanPickup: true } met)
            return;
        GameService.Instance.FishIOTakeProp(fishData.Id, met.Id, _ => OnTakeProp(met.PropType));
        subGame.DestroyProp(met);
    }
}
