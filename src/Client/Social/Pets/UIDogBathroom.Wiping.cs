using BatheOp = DefProto.PetHouse.Types.BatheOp;

namespace Client;

/// <summary>Lets the player wash the dog by moving the shampoo or the shower over it.</summary>
public sealed partial class UIDogBathroom
{
    private const string WashSound = "Assets/Art_Demo/Environment/PetHome/Sound/Dog_clean.mp3";
    private const float ShampooTime = 0.5f;
    private const float ShowerTime = 1;
    private const float ShakeChance = 0.3f;
    private const float JetSize = 200;

    private bool IsTouching;

    /// <summary>Seconds of washing since the last timed report to the server. Several short strokes add up.</summary>
    private float touchingTimer;

    /// <summary>The indices of foam spots that the player has rinsed off since the last report to the server.</summary>
    private readonly HashSet<int> rinsed = [];

    protected override void OnFrame()
    {
        if (m_BathStateEnum is not (BatheOp.BoShampoo or BatheOp.BoShower) || World.Input.Touches is not [var touch, ..]) return;
        if (touch.Phase == TouchPhase.Ended)
        {
            ReportRinsedFoam();
            HideTools();
        }
        else if (IsTouching) MoveTool(touch);
        // Washing begins when the pointer reaches the dog. The shower also works next to the dog, because some foam sticks out there.
        else if (!touch.BeganOverUi && (m_BathStateEnum == BatheOp.BoShower || DogCare.Touch(touch.Position, out _, out _)))
            IsTouching = true;
    }

    private void HideTools()
    {
        IsTouching = m_Shampoo.IsActive = m_ShowerNozzie.IsActive = false;
        rinsed.Clear();
    }

    private void MoveTool(Touch touch)
    {
        if (touch.Speed != default) touchingTimer += World.Time.Delta;
        var isShower = m_BathStateEnum == BatheOp.BoShower;
        var tool = isShower ? m_ShowerNozzie : m_Shampoo;
        if (!tool.IsActive && !isShower) SoundManager.Instance.PlayEffectMusic(WashSound);
        DogCare.MoveToolTo(tool, touch.Position);
        if (isShower) JudgeShower(touch.Position);
        else if (touchingTimer > ShampooTime) ApplyShampoo();
    }

    private void ApplyShampoo()
    {
        touchingTimer = 0;
        if (Pets.PetHouseBathe?.Progress < FullLather) GameService.Instance.CSPetHouseBathe(BatheOp.BoShampoo);
        if (World.Random.NextSingle() < ShakeChance) Dog?.PlayAnim("ShakeHead");
        SoundManager.Instance.PlayEffectMusic(WashSound);
    }

    /// <summary>Rinses the foam in the water jet, which covers a square below and to the left of the pointer.</summary>
    private void JudgeShower(Vector2 pointer)
    {
        if (m_CpDogShampoo is not { } foam || PetHomeCameraController.Instance?.mainCamera is not { } camera) return;
        var hit = Array.FindAll(foam.FoamTrans, spot =>
        {
            var place = camera.ToScreen(spot.Transform.Position);
            return pointer - new Vector2(place.X, place.Y) is { X: >= 0 and <= JetSize, Y: >= 0 and <= JetSize };
        });
        // Also rinse the same spots on the far side of the dog, because players can't reach them.
        rinsed.UnionWith(
            Enumerable.Range(0, foam.FoamTrans.Length).Where(
                i => !IsCleanUp(i) && Array.Exists(hit, spot => AreMatchingSpots(spot, foam.FoamTrans[i]))));
        if (touchingTimer <= ShowerTime) return;
        touchingTimer = 0;
        ReportRinsedFoam();
    }

    private void ReportRinsedFoam()
    {
        if (rinsed.Count > 0) GameService.Instance.CSPetHouseBathe(BatheOp.BoShower, rinsed.ToList());
        rinsed.Clear();
    }

    /// <summary>Returns whether two foam spots are the same, or mirror images on the dog's left and right side.</summary>
    private static bool AreMatchingSpots(SceneObject first, SceneObject second)
    {
        var (a, b) = (first.Transform.LocalPosition, second.Transform.LocalPosition);
        return first.Parent == second.Parent && Maths.AreClose(a with { X = MathF.Abs(a.X) }, b with { X = MathF.Abs(b.X) });
    }
}
