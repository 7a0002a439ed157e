using BatheOp = DefProto.PetHouse.Types.BatheOp;

namespace Client;

/// <summary>The bottle and the nozzle go where the finger goes.</summary>
public sealed partial class UIDogBathroom
{
    private const string WashSound = "Assets/Art_Demo/Environment/PetHome/Sound/Dog_clean.mp3";
    private const float ShampooTime = 0.5f;
    private const float ShowerTime = 1;
    private const float ShakeChance = 0.3f;
    private const float JetSize = 200;

    private bool IsTouching;

    /// <summary>How long the finger has moved since the last word to the park: many wash with short strokes.</summary>
    private float touchingTimer;

    /// <summary>The spots of foam that the jet has met since the last word to the park.</summary>
    private readonly HashSet<int> rinsed = [];

    protected override void OnFrame()
    {
        if (m_BathStateEnum is not (BatheOp.BoShampoo or BatheOp.BoShower) || World.Input.Touches is not [var touch, ..]) return;
        if (touch.Phase == TouchPhase.Ended)
        {
            TellRinsed();
            HideTools();
        }
        else if (IsTouching) Wipe(touch);
        // Many begin beside the dog and move onto it; the last foam sticks out above it.
        else if (!touch.BeganOverUi && (m_BathStateEnum == BatheOp.BoShower || DogCare.Touch(touch.Position, out _, out _)))
            IsTouching = true;
    }

    private void HideTools()
    {
        IsTouching = m_Shampoo.IsActive = m_ShowerNozzie.IsActive = false;
        rinsed.Clear();
    }

    private void Wipe(Touch hand)
    {
        if (hand.Speed != default) touchingTimer += World.Time.Delta;
        var isShower = m_BathStateEnum == BatheOp.BoShower;
        var tool = isShower ? m_ShowerNozzie : m_Shampoo;
        if (!tool.IsActive && !isShower) SoundManager.Instance.PlayEffectMusic(WashSound);
        DogCare.PutTool(tool, hand.Position);
        if (isShower) JudgeShower(hand.Position);
        else if (touchingTimer > ShampooTime) Soap();
    }

    private void Soap()
    {
        touchingTimer = 0;
        if (Pets.PetHouseBathe?.Progress < Lathered) GameService.Instance.CSPetHouseBathe(BatheOp.BoShampoo);
        if (World.Random.NextSingle() < ShakeChance) Dog?.PlayAnim("ShakeHead");
        SoundManager.Instance.PlayEffectMusic(WashSound);
    }

    /// <summary>Rinses the spots of foam below the jet, which lie up to so far under and beside the pointer.</summary>
    private void JudgeShower(Vector2 pointer)
    {
        if (m_CpDogShampoo is not { } foam || PetHomeCameraController.Instance?.mainCamera is not { } camera) return;
        var hit = Array.FindAll(foam.FoamTrans, spot =>
        {
            var place = camera.ToScreen(spot.Transform.Position);
            return pointer - new Vector2(place.X, place.Y) is { X: >= 0 and <= JetSize, Y: >= 0 and <= JetSize };
        });
        // The foam on the far side, which nobody sees, goes with that on the near one.
        rinsed.UnionWith(
            Enumerable.Range(0, foam.FoamTrans.Length).Where(
                i => !IsCleanUp(i) && Array.Exists(hit, spot => IsAcross(spot, foam.FoamTrans[i]))));
        if (touchingTimer <= ShowerTime) return;
        touchingTimer = 0;
        TellRinsed();
    }

    private void TellRinsed()
    {
        if (rinsed.Count > 0) GameService.Instance.CSPetHouseBathe(BatheOp.BoShower, rinsed.ToList());
        rinsed.Clear();
    }

    /// <summary>Two spots at the same place of the dog, on whichever side.</summary>
    private static bool IsAcross(SceneObject one, SceneObject other)
    {
        var (a, b) = (one.Transform.LocalPosition, other.Transform.LocalPosition);
        return one.Parent == other.Parent && Maths.Near(a with { X = MathF.Abs(a.X) }, b with { X = MathF.Abs(b.X) });
    }
}
