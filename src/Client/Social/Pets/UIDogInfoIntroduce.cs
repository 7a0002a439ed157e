/*
 * Shows one page at a time from the page set chosen in OnOpened. Both buttons change m_Index
 * within the bounds of that set and leave the display to ShowPage.
 */
namespace Client;

/// <summary>A guide with several pages that explains how to take care of a dog.</summary>
public sealed class UIDogInfoIntroduce : UIPopWindow
{
    private static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    public SceneObject[] m_AllImgArray = [];
    public SceneObject[] m_TrainingImgArray = [];
    public Image m_LastImage;
    public Image m_NextImage;

    private SceneObject[] m_ImgArray = [];
    private int m_Index;

    public enum Type
    {
        ALL = 0,
        TRAINING = 1,
    }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // Any argument other than TRAINING, including null, selects the whole guide.
        m_ImgArray = arg is Type.TRAINING ? m_TrainingImgArray : m_AllImgArray;
        ShowPage();
    }

    public void OnClickLast()
    {
        if (m_Index == 0) return;
        m_Index--;
        ShowPage();
    }

    public void OnClickNext()
    {
        if (m_Index >= m_ImgArray.Length - 1) return;
        m_Index++;
        ShowPage();
    }

    private void ShowPage()
    {
        foreach (var page in m_AllImgArray.Concat(m_TrainingImgArray)) page.IsActive = false;
        // An empty set shows no page, and both arrows turn gray, since 0 >= -1. With three pages,
        // the next arrow turns gray at index 2.
        if (m_Index < m_ImgArray.Length) m_ImgArray[m_Index].IsActive = true;
        m_LastImage.Color = m_Index == 0 ? Gray : Color.White;
        m_NextImage.Color = m_Index >= m_ImgArray.Length - 1 ? Gray : Color.White;
    }
}
