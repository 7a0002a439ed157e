namespace Client;

/// <summary>The arrow at a new player's feet. It points to the game house.</summary>
public sealed partial class SelfPlayer
{
    private static readonly Vector3 m_PlayTentPos = new(64, 2, -1.3f);

    private SceneObject? m_GuideObj;

    public void CreateGuideArrow(string path)
    {
        if (m_GuideObj.IsAlive() || ResourceManager.Instance.LoadSceneObject(path) is not { } arrow) return;
        m_GuideObj = arrow;
        arrow.SetParent(Object);
        arrow.Transform.ResetLocalTransform();
        GameManager.Instance.NeedShowGuide = true;
        SetArrowScale();
    }

    public void DestoryGuideArrow()
    {
        Util.DestroySceneObject(m_GuideObj);
        m_GuideObj = null;
    }

    public void SetArrowScale()
    {
        if (GameManager.Instance.NeedShowGuide && m_GuideObj.IsAlive() && radius != 0)
            m_GuideObj.Transform.LocalScale = new Vector3(radius / 0.3f, 1, radius / 0.3f);
    }

    protected override void OnChangeAvatar() => SetArrowScale();

    private void AimGuideArrow()
    {
        if (!GameManager.Instance.NeedShowGuide || !m_GuideObj.IsAlive()) return;
        // Hide the arrow while the player can't walk, for example in a duel or at a chessboard.
        m_GuideObj.IsActive = !GameManager.Instance.IsBusy;
        var arrow = m_GuideObj.Transform;
        arrow.LookAt(m_PlayTentPos with { Y = playerData.position.Y });
        if (World.Visuals.MainCamera is not { } camera || m_GuideObj.FindBelow("Goal") is not { Transform: var words }) return;
        // Put the label on the side of the arrow where neither the player nor the chat hides it.
        var view = camera.Transform.Forward;
        var side = -Vector3.Dot(arrow.Forward, view) * Vector3.Dot(arrow.Right, view);
        if (MathF.Abs(side) > 0.05f) words.LocalPosition = words.LocalPosition with { X = MathF.CopySign(words.LocalPosition.X, side) };
    }
}
